import {
  type ComponentProps,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { jobIds, jobTable } from '~/runtime/keyboard/shortcut-table';
import { hasModifier, isPlainEnter } from '../keyboard/key-event';
import { FOCUSABLE_SELECTOR } from '../keyboard/page-elements';
import { classNames } from '../theme/class-names';
import { Button } from './button';
import styles from './context-help.module.css';
import { leaveOutKeys } from './help-without-keys';
import { CloseIcon, HelpIcon } from './icons';
import { Popover, PopoverClose, PopoverContent, PopoverTrigger } from './popover';

type OpenChange = NonNullable<ComponentProps<typeof Popover>['onOpenChange']>;

/**
 * Help that opens as soon as the Tab key reaches its button. Enter, which leads through the fields, passes the button
 * by. The next Tab leaves it, and the arrow down goes to the links of the help. A key of the screen closes the help and
 * does its work.
 */
export function ContextHelp({ label = 'Help', children }: { label?: string; children: ReactNode }) {
  const touch = useTouchMode();
  const [open, setOpen] = useState(false);
  const triggerId = useId();
  const trigger = useRef<HTMLButtonElement>(null);
  const content = useRef<HTMLDivElement>(null);
  /**
   * Keeps the help shut when its button gets the focus: a press of the pointer opens it by its click, and a focus that
   * was only given back opens nothing.
   */
  const staysShut = useRef(false);

  const focusTrigger = () => {
    staysShut.current = true;
    trigger.current?.focus();
  };
  const changeOpen: OpenChange = (next, { reason }) => {
    setOpen(next);
    if (!next && (reason === 'escape-key' || reason === 'close-press')) focusTrigger();
  };
  /** Closes the help before the event gets to the screen, which leaves its keys to an open popup. */
  const closeForScreen = (event: KeyboardEvent) => {
    if (!open || !isForScreen(event)) return;
    focusTrigger();
    flushSync(() => setOpen(false));
  };
  const pressKey = (event: KeyboardEvent) => {
    closeForScreen(event);
    if (open && event.key === 'Tab') flushSync(() => setOpen(false));
    if (!open || event.key !== 'ArrowDown' || hasModifier(event)) return;
    event.preventDefault();
    content.current?.querySelector<HTMLElement>(FOCUSABLE_SELECTOR)?.focus();
  };
  const closeAfterChoice = ({ target }: MouseEvent) => {
    if (!(target instanceof Element) || !target.closest('a[href], button')) return;
    // Most links of the help lead elsewhere. Where the focus is still among them, the help's button takes it.
    if (content.current?.contains(document.activeElement)) focusTrigger();
    setOpen(false);
  };

  return (
    <Popover open={open} onOpenChange={changeOpen} triggerId={triggerId}>
      <PopoverTrigger
        id={triggerId}
        ref={trigger}
        aria-label={label}
        className={classNames('context-help-trigger', styles.trigger)}
        render={<Button look="quiet" size="icon" />}
        onKeyDown={pressKey}
        onPointerDown={() => {
          staysShut.current = true;
        }}
        onFocus={() => {
          if (!staysShut.current) setOpen(true);
        }}
        onBlur={() => {
          // While another window is in front, the button keeps its place and its mark.
          if (document.activeElement !== trigger.current) staysShut.current = false;
        }}
      >
        <HelpIcon />
      </PopoverTrigger>
      <PopoverContent
        align="start"
        sideOffset={6}
        aria-label={label}
        initialFocus={false}
        finalFocus={false}
        className={classNames('context-help', styles.help)}
        onClick={closeAfterChoice}
        onKeyDown={closeForScreen}
      >
        <PopoverClose
          aria-label={`Close ${label}`}
          className={styles.close ?? ''}
          render={<Button look="quiet" size="icon" />}
        >
          <CloseIcon />
        </PopoverClose>
        <div ref={content}>{touch ? <KeylessHelp>{children}</KeylessHelp> : children}</div>
      </PopoverContent>
    </Popover>
  );
}

/** Its text is that of a help for all, whose keys are left out once it is drawn. */
function KeylessHelp({ children }: { children: ReactNode }) {
  const text = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (text.current) leaveOutKeys(text.current);
  });
  return <div ref={text}>{children}</div>;
}

function isForScreen(event: KeyboardEvent): boolean {
  if (event.key === 'Escape' || isPlainEnter(event)) return false;
  return jobIds.some(job => jobTable[job].group !== 'fields' && matchesJob(event, job));
}
