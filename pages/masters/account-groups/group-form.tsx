import { Link } from '@tanstack/react-router';
import type { AccountGroup } from '@zarvo/native-contract/books/account-groups/account-groups';
import { useEffect, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { errorMessage } from '~/runtime/books/api-error';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import styles from './account-groups.module.css';
import { groupTypeOptions } from './model';

interface GroupFormProps {
  group: AccountGroup;
  readOnly: boolean;
  /** The group is being saved or deleted. */
  busy: boolean;
  onSave: (group: AccountGroup, withOwnChanges: WithOwnChanges) => Promise<void>;
  onDelete: (group: AccountGroup) => Promise<void>;
  onCancel: () => void;
}

const VIEW = ['view'];

export function GroupForm({ group: opened, readOnly, busy, onSave, onDelete, onCancel }: GroupFormProps) {
  const [group, setGroup] = useState(opened);
  const [failure, setFailure] = useState('');
  const name = useRef<HTMLInputElement>(null);
  const alert = useRef<HTMLParagraphElement>(null);
  useEffect(() => {
    if (name.current) focusAndSelect(name.current);
  }, []);
  useEffect(() => {
    // The browser's own check would take blanks for a name.
    name.current?.setCustomValidity(group.name.trim() ? '' : 'Enter a group name.');
  }, [group.name]);
  useEffect(() => {
    if (failure) alert.current?.focus();
  }, [failure]);

  const remove = async () => {
    setFailure('');
    try {
      await onDelete(group);
    } catch (error) {
      setFailure(errorMessage(error));
    }
  };
  const title = group.id ? 'Edit account group' : 'Add account group';
  return (
    <section className={styles.form} onInput={() => setFailure('')}>
      <h2>{title}</h2>
      <EntryForm
        label={title}
        values={group}
        choices={VIEW}
        readOnly={readOnly}
        canSave={!busy}
        saveLabel="Save group"
        onSave={withOwnChanges => {
          setFailure('');
          return onSave({ ...group, name: group.name.trim() }, withOwnChanges);
        }}
        actions={
          <>
            <Button disabled={busy} onClick={onCancel}>
              {readOnly ? 'Close group' : 'Cancel'}
            </Button>
            {group.id && !readOnly && (
              <Button look="destructive" disabled={busy} onClick={() => void remove()}>
                Delete unused group
              </Button>
            )}
          </>
        }
      >
        <FieldRows>
          <TextField
            ref={name}
            label="Group name"
            name="name"
            value={group.name}
            onChange={({ target }) => setGroup({ ...group, name: target.value })}
          />
          <SelectField
            label="Group type"
            name="classification"
            options={groupTypeOptions(opened.classification)}
            value={group.classification}
            onValueChange={classification => setGroup({ ...group, classification })}
          />
          <ScheduleField
            value={group.schedule_number}
            onChange={schedule_number => setGroup({ ...group, schedule_number })}
          />
        </FieldRows>
      </EntryForm>
      {failure && (
        <p ref={alert} role="alert" tabIndex={-1} className={styles.error}>
          {failure}
        </p>
      )}
    </section>
  );
}

function ScheduleField({ value, onChange }: { value: number; onChange: (schedule: number) => void }) {
  const [typed, setTyped] = useState(String(value));
  return (
    <TextField
      label="Schedule"
      name="schedule_number"
      type="number"
      min={0}
      max={99}
      step={1}
      required
      className={styles.schedule}
      value={typed}
      onFocus={({ target }) => target.select()}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(target.valueAsNumber || 0);
      }}
      help={
        <>
          <p>
            Use a number from 1 to 99 to arrange a group under a financial statement schedule. Use 0 for no
            schedule.
          </p>
          <Link to="/reports/financial-reports/balance-sheet-grouped" search={{ view: 'schedules' }}>
            Review schedules
          </Link>
        </>
      }
    />
  );
}
