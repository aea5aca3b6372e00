import { useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { Kbd } from '~/kit/keyboard/key-hint';
import { classNames } from '~/kit/theme/class-names';
import { isTouchMode } from '~/runtime/appearance/input-mode';
import { textScale } from '~/runtime/appearance/text-size';
import { keyTexts } from '~/runtime/keyboard/key-text';
import { jobIds } from '~/runtime/keyboard/shortcut-table';
import styles from './key-tooltip.module.css';

interface Tip {
  label: string;
  keys: string;
  top: number;
  left: number;
  above: boolean;
}

const DELAY_MS = 300;
const GAP_PX = 4;
/** The room that a tip needs below its control, at the usual text size. */
const ROOM_BELOW_PX = 40;

/** Tells the name and the key of whichever control the pointer rests on, or the Tab key has reached. */
export function KeyTooltip() {
  const [tip, setTip] = useState<Tip | null>(null);
  useEffect(() => watchControls(setTip), []);
  if (!tip) return null;
  const { label, keys, top, left, above } = tip;
  return createPortal(
    <div
      ref={keepInWindow}
      role="tooltip"
      className={classNames(styles.tip, above && styles.above)}
      style={{ top, left }}
    >
      {label && <span className={styles.label}>{label}</span>}
      <Kbd>{keys}</Kbd>
    </div>,
    document.body,
  );
}

/** Moves a tip into the window. How wide it is depends on its words and on the text size. */
function keepInWindow(tip: HTMLElement | null): void {
  if (!tip) return;
  const most = window.innerWidth - tip.offsetWidth - GAP_PX;
  tip.style.left = `${Math.max(GAP_PX, Math.min(tip.offsetLeft, most))}px`;
}

function watchControls(show: (tip: Tip | null) => void): () => void {
  const controller = new AbortController();
  const { signal } = controller;
  let current: Element | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  // The browser tells of no pointer or focus that leaves a control which is gone itself, as on a screen that was left.
  const removals = new MutationObserver(() => current?.isConnected || hide());

  const hide = () => {
    clearTimeout(timer);
    removals.disconnect();
    if (current) show(null);
    current = null;
  };
  const schedule = (control: Element) => {
    hide();
    if (isTouchMode()) return;
    current = control;
    removals.observe(document.body, { childList: true, subtree: true });
    timer = setTimeout(() => current?.isConnected && show(tipFor(current)), DELAY_MS);
  };

  const onDocument = <Type extends keyof DocumentEventMap>(
    type: Type,
    listener: (event: DocumentEventMap[Type]) => void,
    capture = false,
  ) => document.addEventListener(type, listener, { signal, capture });
  onDocument('pointerover', ({ target }) => {
    const control = controlOf(target);
    if (control && control !== current && !isExpanded(control)) schedule(control);
  });
  onDocument('pointerout', ({ target, relatedTarget }) => {
    if (!current || controlOf(target) !== current) return;
    if (!(relatedTarget instanceof Node && current.contains(relatedTarget))) hide();
  });
  onDocument('focusin', ({ target }) => {
    const control = controlOf(target);
    // A row that is opened by its letter shows that letter, and needs no tip, which would cover the next row.
    if (control?.matches(':focus-visible:not([data-shortcut=letter])')) schedule(control);
  });
  onDocument('focusout', ({ target }) => controlOf(target) === current && hide());
  onDocument('pointerdown', hide, true);
  onDocument('keydown', ({ key }) => (key === 'Escape' || (current && isExpanded(current))) && hide(), true);
  window.addEventListener('scroll', hide, { signal, capture: true });
  window.addEventListener('resize', hide, { signal });
  return () => {
    hide();
    controller.abort();
  };
}

function controlOf(target: EventTarget | null): Element | null {
  return target instanceof Element ? target.closest('[data-shortcut]') : null;
}

function isExpanded(control: Element): boolean {
  return control.getAttribute('aria-expanded') === 'true';
}

function tipFor(control: Element): Tip {
  const { top, bottom, left } = control.getBoundingClientRect();
  const jobs = control.getAttribute('data-shortcut')?.split(' ') ?? [];
  const keys = jobIds.filter(job => jobs.includes(job)).flatMap(job => keyTexts(job));
  const above = bottom + ROOM_BELOW_PX * textScale() > window.innerHeight;
  return {
    label:
      control.getAttribute('data-shortcut-label') || control.getAttribute('aria-label') || textOf(control),
    keys: control.getAttribute('data-shortcut-key') ?? keys.join(' · '),
    top: above ? top - GAP_PX : bottom + GAP_PX,
    left,
    above,
  };
}

/** What the control says, without the keys that it shows itself. */
function textOf(control: Element): string {
  const copy = control.cloneNode(true);
  if (!(copy instanceof Element)) return '';
  for (const key of copy.querySelectorAll('kbd, [aria-hidden=true]')) key.remove();
  return copy.textContent?.replace(/\s+/g, ' ').trim() ?? '';
}
