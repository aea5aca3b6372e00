import { type ReactNode, useEffect, useRef } from 'react';
import { Button } from '~/kit/fields/button';
import { EntryForm } from '~/kit/form/entry-form';
import { focusAndSelect, listRegions, mainContent } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { findAutofocusTarget } from '~/kit/keyboard/screen-start';
import { whenEditsMayGo } from '~/kit/question/unsaved-edits';
import { toast } from '~/kit/toast/toast';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { OutsideYear } from '~/stores/outside-year';
import styles from './strip.module.css';

interface ChequeStripProps {
  label: string;
  title: ReactNode;
  saveLabel: string;
  /** What to say once the cheque was changed. */
  done: string;
  onSave: (withOwnChanges: WithOwnChanges) => Promise<unknown>;
  /** Called once that is done, before the strip closes. */
  onSaved?: (() => void) | undefined;
  /** The values that are typed. */
  values?: unknown;
  onClose: () => void;
  children: ReactNode;
}

/** What was done to the last cheque. It stands over the strip of the next one, and goes for that. */
const DONE_TOAST = 'cheque-done';

/** The form below the register. It takes the focus, and gives it back to the list. */
export function ChequeStrip(props: ChequeStripProps) {
  const { label, title, saveLabel, done, onSave, onSaved, onClose, children } = props;
  const strip = useRef<HTMLDivElement>(null);
  useEffect(() => {
    toast.close(DONE_TOAST);
    if (!strip.current) return;
    // A strip without a field to fill in begins at its button.
    const first =
      findAutofocusTarget(strip.current) ?? strip.current.querySelector<HTMLElement>('button[type=submit]');
    if (first) focusAndSelect(first);
  }, []);

  const isSaving = useRef(false);
  const close = () => {
    // The list takes the focus while the strip still has it: once the strip is gone, the focus would be lost.
    const main = mainContent();
    if (main) listRegions(main)[0]?.focus({ preventScroll: true });
    onClose();
  };
  /** Leaves the strip, but not while it is saved: a refusal would have nowhere to stand. */
  const leave = () => {
    if (!isSaving.current) whenEditsMayGo(close);
  };
  useScreenKeys({ back: { run: leave, label: 'Back to the register' } });

  const save = async (withOwnChanges: WithOwnChanges) => {
    isSaving.current = true;
    try {
      await onSave(withOwnChanges);
    } finally {
      isSaving.current = false;
    }
    toast.success(done, { id: DONE_TOAST });
    onSaved?.();
    close();
  };
  return (
    <div ref={strip} className={styles.strip}>
      <OutsideYear isEntry />
      <EntryForm
        label={label}
        onSave={save}
        values={props.values}
        saveLabel={saveLabel}
        actions={<Button onClick={leave}>Back</Button>}
      >
        <p className={styles.title}>{title}</p>
        <div className={styles.fields}>{children}</div>
      </EntryForm>
    </div>
  );
}
