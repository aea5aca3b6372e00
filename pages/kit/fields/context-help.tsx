import {
  type ComponentProps,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useId,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { FOCUSABLE_SELECTOR } from '../keyboard/page-elements';
import { classNames } from '../theme/class-names';
import { Button } from './button';
import styles from './context-help.module.css';
import { CloseIcon, HelpIcon } from './icons';
import { Popover, PopoverClose, PopoverContent, PopoverTrigger } from './popover';

type OpenChange = NonNullable<ComponentProps<typeof Popover>['onOpenChange']>;

/**
 * Help that opens as soon as the Tab key reaches its button. Entry passes it by, the next Tab leaves it, and the arrow
 * down goes to its links.
 */
export function ContextHelp({ label = 'Help', children }: { label?: string; children: ReactNode }) {
  const [open, setOpen] = useState(false);
  const triggerId = useId();
  const trigger = useRef<HTMLButtonElement>(null);
  const content = useRef<HTMLDivElement>(null);
  /** A press of the pointer toggles by its click, and a focus that was only given back opens nothing. */
  const staysShut = useRef(false);

  const changeOpen: OpenChange = (next, { reason }) => {
    setOpen(next);
    if (next || (reason !== 'escape-key' && reason !== 'close-press')) return;
    staysShut.current = true;
    trigger.current?.focus();
  };
  const pressKey = (event: KeyboardEvent) => {
    if (open && event.key === 'Tab') flushSync(() => setOpen(false));
    if (!open || event.key !== 'ArrowDown') return;
    event.preventDefault();
    content.current?.querySelector<HTMLElement>(FOCUSABLE_SELECTOR)?.focus();
  };
  const closeAtLink = ({ target }: MouseEvent) => {
    if (target instanceof Element && target.closest('a[href]')) setOpen(false);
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
        onClick={closeAtLink}
      >
        <PopoverClose
          aria-label={`Close ${label}`}
          className={styles.close ?? ''}
          render={<Button look="quiet" size="icon" />}
        >
          <CloseIcon />
        </PopoverClose>
        <div ref={content}>{children}</div>
      </PopoverContent>
    </Popover>
  );
}
