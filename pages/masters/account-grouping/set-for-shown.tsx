import { type KeyboardEvent, useId } from 'react';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { formatCount } from '~/kit/figures/formats';
import { hasModifier, isOpenKey } from '~/kit/keyboard/key-event';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { type GroupingField, groupingFields } from './model';
import styles from './set-for-shown.module.css';

export interface SharedValue {
  field: GroupingField;
  text: string;
}

interface SetForShownProps {
  value: SharedValue;
  onChange: (value: SharedValue) => void;
  suggestions: readonly string[];
  /** How many accounts are shown. */
  count: number;
  onSet: () => void;
}

/** One value for all the accounts that are shown. */
export function SetForShown({ value, onChange, suggestions, count, onSet }: SetForShownProps) {
  const listId = useId();
  const pressKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || hasModifier(event) || !isOpenKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
    onSet();
  };
  return (
    <div className={styles.together}>
      <SelectField
        label="Set"
        fieldWidth="11rem"
        options={groupingFields}
        value={value.field}
        onValueChange={field => onChange({ ...value, field })}
      />
      <TextField
        label="to"
        fieldWidth="10rem"
        list={listId}
        maxLength={60}
        value={value.text}
        onChange={({ target }) => onChange({ ...value, text: target.value })}
        onKeyDown={pressKey}
      />
      <datalist id={listId}>
        {suggestions.map(text => (
          <option key={text} value={text} />
        ))}
      </datalist>
      <button
        type="button"
        className={toolbarButtonClass()}
        disabled={!count}
        onClick={onSet}
        {...shortcutProps('change')}
      >
        Set for {formatCount(count)} shown <KeyHint job="change" />
      </button>
    </div>
  );
}
