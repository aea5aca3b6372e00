import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { type AskFirst, EntryForm } from '~/kit/form/entry-form';
import { KeyHint } from '~/kit/keyboard/key-hint';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { findAutofocusTarget } from '~/kit/keyboard/screen-start';
import { whenEditsMayGo } from '~/kit/question/unsaved-edits';
import { loseBehind } from '~/kit/toast/tell-not-taken';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import styles from './entry-line.module.css';

interface EntryLineProps {
  /** What the line is for, such as "New entry". */
  title: string;
  /** The line asks a question in place of a title, and saving it is the answer. */
  asks?: boolean;
  saveLabel: string;
  savingLabel: string;
  canSave: boolean;
  cancelLabel: string;
  onSave: (withOwnChanges: WithOwnChanges, askFirst: AskFirst) => Promise<unknown>;
  /** The values that are typed, and the choices of the address that they are about; see `EntryForm`. */
  values: unknown;
  choices?: readonly string[] | undefined;
  onClose: () => void;
  children?: ReactNode;
}

/** The fields of one entry in a line above the list that it belongs to. */
export function EntryLine(props: EntryLineProps) {
  const { title, asks = false, cancelLabel, onSave, onClose } = props;
  const line = useRef<HTMLElement>(null);
  const [saving, setSaving] = useState(false);
  useEffect(() => {
    const start = line.current && findAutofocusTarget(line.current);
    const target = start ?? line.current?.querySelector<HTMLElement>('[type=submit]');
    if (target) focusAndSelect(target);
  }, []);
  const leave = () => whenEditsMayGo(onClose);
  useScreenKeys({ back: { run: leave, label: cancelLabel, enabled: !saving } });
  const save = async (...given: Parameters<typeof onSave>) => {
    setSaving(true);
    // Whoever types on while the entry is saved means the next one.
    const behind = keysAhead.holdForSave();
    try {
      await onSave(...given);
      behind.release();
      void keysAhead.play();
    } catch (error) {
      loseBehind(behind);
      throw error;
    } finally {
      setSaving(false);
    }
  };
  return (
    <section ref={line} aria-label={title} className={styles.line}>
      <EntryForm
        label={title}
        className={styles.form}
        saveLabel={props.saveLabel}
        deletes={asks}
        savingLabel={props.savingLabel}
        canSave={props.canSave}
        onSave={save}
        values={props.values}
        choices={props.choices}
        actions={
          <Button disabled={saving} onClick={leave}>
            {cancelLabel} <KeyHint job="back" />
          </Button>
        }
      >
        <div className={styles.fields}>
          <strong className={asks ? styles.question : styles.title}>{title}</strong>
          {props.children}
        </div>
      </EntryForm>
    </section>
  );
}

/** Begins a new row of fields. */
export function LineBreak() {
  return <span aria-hidden="true" className={styles.break} />;
}

/** A text between the fields, such as what is in stock. */
export function LineFact({ children }: { children: ReactNode }) {
  return <span className={styles.fact}>{children}</span>;
}
