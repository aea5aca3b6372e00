import type { ReactNode } from 'react';
import { useTouchMode, withoutKeys } from '~/runtime/appearance/input-mode';
import { ariaKeyShortcuts, keyText } from '~/runtime/keyboard/key-text';
import type { JobId } from '~/runtime/keyboard/shortcut-table';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import styles from './key-hint.module.css';

/** A key cap. */
export function Kbd({ children }: { children: ReactNode }) {
  return <kbd className={styles.cap}>{children}</kbd>;
}

/** The key of a job, after the label of the button that does it. */
export function KeyHint({ job }: { job: JobId }) {
  return <ButtonKey>{keyText(job)}</ButtonKey>;
}

/** A key on the button that does the same. Whoever taps doesn't see it. */
export function ButtonKey({ children }: { children: string }) {
  return (
    <span aria-hidden="true" className={styles.hint}>
      {children}
    </span>
  );
}

/** Tells after a text how to save. */
export function SaveHint({ children }: { children: ReactNode }) {
  const touch = useTouchMode();
  return (
    <>
      {children} — {touch ? 'tap Save' : `${keyText('save')} saves`}
    </>
  );
}

/** Tells after a text how to print, such as "F10 prints these bills". Whoever taps has a button of that name. */
export function PrintHint({ children }: { children: ReactNode }) {
  const touch = useTouchMode();
  return (
    <>
      {touch ? '“Print”' : keyText('print')} prints {children}
    </>
  );
}

/** A text that may tell keys in brackets. Whoever taps doesn't see them. */
export function KeyedText({ children }: { children: string }) {
  return useTouchMode() ? withoutKeys(children) : children;
}

/** What an empty list says, unless nothing can be added to these books. */
export function AddHint() {
  const hint = useAddHint();
  return isReadOnlyRuntime(useRuntime()) ? null : hint;
}

export function useAddHint(): string {
  return useTouchMode() ? 'Tap Add to add one.' : `Press ${keyText('new')} to add one.`;
}

/** The attributes of a control that does the jobs. */
export function shortcutProps(...jobs: readonly JobId[]) {
  return {
    'aria-keyshortcuts': jobs.map(job => ariaKeyShortcuts(job)).join(' '),
    'data-shortcut': jobs.join(' '),
  };
}

export function letterShortcutProps(letter: string) {
  return { 'aria-keyshortcuts': letter, 'data-shortcut': 'letter', 'data-shortcut-key': letter };
}
