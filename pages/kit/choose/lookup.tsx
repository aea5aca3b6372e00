/*
 * Draws a text field that acts as a combobox, its buttons for listing and clearing, and the panel
 * of matches while the list is open. `useLookup` keeps the state and supplies the handlers; the
 * component divides the props and that state among the three parts. The field shows the typed text
 * as long as the hook has one, even an empty one, and otherwise the label of the choice.
 */
import { useId, useRef } from 'react';
import { useTouchMode, withoutKeyHint } from '~/runtime/appearance/input-mode';
import { ariaKeyShortcuts, keyText } from '~/runtime/keyboard/key-text';
import { FieldButton } from '../fields/field-button';
import { useFieldControl, useFieldLabel } from '../fields/field-control';
import { ChoicesIcon, CloseIcon } from '../fields/icons';
import { classNames } from '../theme/class-names';
import type { PickOption } from './fuzzy-search';
import styles from './lookup.module.css';
import { LookupPanel } from './lookup-panel';
import type { LookupProps } from './lookup-props';
import { useLookup } from './use-lookup';

/** Chooses by typing: a field with the name of the choice and a list of columns under it. */
export function Lookup<Option extends PickOption>(props: LookupProps<Option>) {
  const { options, value, label, onSelect, onFreeText, suggestBest, columns, panelWidth, ...other } = props;
  // What remains after these steps is spread on the input element, so a prop of the lookup's own
  // has to be taken out here, even one that is not read below. `useLookup` still gets it, as it is
  // handed the whole `props`.
  const {
    loading = false,
    mustChoose,
    collects,
    onClear,
    listOnRequest,
    onRefresh,
    onAddNew,
    addedIn,
    elsewhere,
    ...more
  } = other;
  const field = useFieldControl();
  // `inputProps` is spread after `field`, so an attribute given by the caller wins over that of
  // the surrounding field. The role, the value and the hook's handlers come later still and
  // override both.
  const { addNewLabel = 'New', className, placeholder, ...inputProps } = more;
  const input = useRef<HTMLInputElement>(null);
  const listId = useId();
  const fieldLabel = useFieldLabel();
  const name = props['aria-label'] ?? fieldLabel;
  const lookup = useLookup(props, input, name);
  const touch = useTouchMode();
  // A label without a value is enough, so a name kept as free text can be cleared too.
  const canClear = onClear && !props.disabled && Boolean(value || label);
  const canList = listOnRequest !== undefined && !props.disabled;
  // A negative row means that none is active, and `aria-activedescendant` is then left out.
  // Otherwise it joins the list's id and the row, ending in `-3` for row 3.
  const marks = lookup.open && lookup.activeRow >= 0;
  // An unchosen name makes the field invalid only once the list is closed; while it is open, the
  // choice is still being made.
  const isLeftOpen = lookup.isUnchosen && !lookup.open;
  return (
    <span className={styles.lookup}>
      <input
        autoComplete="off"
        spellCheck={false}
        {...field}
        {...inputProps}
        ref={input}
        type="text"
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={lookup.open}
        aria-controls={lookup.open ? listId : undefined}
        aria-activedescendant={marks ? `${listId}-${lookup.activeRow}` : undefined}
        aria-keyshortcuts={onAddNew ? `F2 ${ariaKeyShortcuts('addNew')}` : 'F2'}
        aria-invalid={isLeftOpen || (inputProps['aria-invalid'] ?? field['aria-invalid'])}
        data-adds={onAddNew && addNewLabel}
        data-unchosen={lookup.isUnchosen ? '' : undefined}
        placeholder={touch && placeholder ? withoutKeyHint(placeholder) : placeholder}
        className={classNames(
          field.className,
          className,
          canClear && styles.clearable,
          canList && styles.listed,
        )}
        value={lookup.typedText ?? label}
        {...lookup.inputHandlers}
      />
      <span className={styles.buttons} data-enter-skip="" data-nav-skip="">
        {canList && (
          <FieldButton
            label={listOnRequest}
            title={`${listOnRequest} (${keyText('list')})`}
            onClick={lookup.toggleList}
          >
            <ChoicesIcon />
          </FieldButton>
        )}
        {canClear && (
          <FieldButton
            label={`Clear ${name}`.trim()}
            title="Clear to choose again (erase the name, then Enter)"
            onClick={lookup.clearChoice}
          >
            <CloseIcon />
          </FieldButton>
        )}
      </span>
      {lookup.open && (
        <LookupPanel
          id={listId}
          input={input}
          name={name}
          found={lookup.found}
          refusedName={lookup.isRefused ? (lookup.typedText ?? '').trim() : ''}
          activeRow={lookup.activeRow}
          chosenValue={value}
          columns={columns}
          panelWidth={panelWidth}
          loading={loading}
          freeText={onFreeText !== undefined}
          keepsTyping={lookup.keepsTyping}
          addNewLabel={onAddNew ? addNewLabel : null}
          addedIn={addedIn}
          elsewhere={elsewhere?.((lookup.typedText ?? '').trim()) ?? ''}
          onAddNew={lookup.addNewFromText}
          onPoint={lookup.pointAt}
          onTake={lookup.takeOption}
        />
      )}
    </span>
  );
}
