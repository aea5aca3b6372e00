/*
 * Edits the name of a device in one line and hands the trimmed text to the parent. It does not
 * close itself: the parent takes it away after a successful save or a cancel.
 */
import { type FormEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { TextField } from '~/kit/fields/text-field';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import styles from './devices.module.css';

interface RenameFormProps {
  label: string;
  here: boolean;
  busy: boolean;
  onSave: (name: string) => void;
  onCancel: () => void;
}

export function RenameForm({ label, here, busy, onSave, onCancel }: RenameFormProps) {
  // The label only seeds the field; a later change of it does not overwrite what is being typed.
  const [name, setName] = useState(label);
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (field.current) focusAndSelect(field.current);
  }, []);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // No second save starts while an action is busy, and a name of spaces alone is ignored. " Till
    // 2 " is saved as "Till 2".
    if (!busy && name.trim()) onSave(name.trim());
  };
  const pressKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    onCancel();
  };
  return (
    <form className={styles.line} onSubmit={submit} onKeyDown={pressKey}>
      <TextField
        ref={field}
        label={`Name of ${here ? 'this device' : label}`}
        fieldWidth="26rem"
        required
        maxLength={100}
        value={name}
        onChange={event => setName(event.target.value)}
      />
      <Button type="submit" look="primary" size="small" disabled={busy || !name.trim()}>
        Save
      </Button>
      <Button size="small" onClick={onCancel}>
        Cancel
      </Button>
    </form>
  );
}
