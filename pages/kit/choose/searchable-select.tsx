/*
 * Draws a select as a button that opens a dialog with a search box over the choices. The caller
 * owns the value; the state here only says whether the dialog was opened and whether a form check
 * found the field empty. A choice comes back from the picker through take, which reports it and
 * closes the dialog. With a key, returnWith also puts the focus back on the button before the next
 * step. An unseen input carries the name, the value and the required rule into the form.
 */
import { type FormEvent, type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '../fields/button';
import { ContextHelp } from '../fields/context-help';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '../fields/dialog';
import { fieldInputClass } from '../fields/field';
import { choiceNames, useFieldControl, useFieldLabel } from '../fields/field-control';
import { ChoicesIcon } from '../fields/icons';
import { advance } from '../keyboard/enter-navigation';
import { isFirstInvalid } from '../keyboard/page-elements';
import { isSaveKey } from '../keyboard/save-keys';
import { dispatchPress } from '../keyboard/screen-keys';
import { classNames } from '../theme/class-names';
import unseen from '../theme/unseen.module.css';
import type { PickOption } from './fuzzy-search';
import { withCurrentOption } from './picker-keys';
import styles from './searchable-select.module.css';
import { VirtualizedPicker } from './virtualized-picker';

export interface SearchableSelectProps {
  options: readonly PickOption[];
  /** The chosen option's value; empty for none. */
  value: string;
  /** The label of a saved value that the options lack. */
  valueLabel?: string | undefined;
  /**
   * Gets the option's value, which is an empty string when the clear row is taken.
   */
  onValueChange: (value: string) => void;
  id?: string | undefined;
  name?: string | undefined;
  disabled?: boolean | undefined;
  required?: boolean | undefined;
  placeholder?: string | undefined;
  searchPlaceholder?: string | undefined;
  className?: string | undefined;
  'aria-label'?: string | undefined;
  loading?: boolean | undefined;
  /**
   * Shown under the button and handed to the picker too, where it empties the list and blocks
   * choosing.
   */
  error?: string | null | undefined;
  /**
   * Puts a row with an empty value before the others, so clearing runs through the same path as
   * any choice.
   */
  allowClear?: boolean | undefined;
  clearLabel?: string | undefined;
}

/** A select for long lists: a button that opens a search box over the choices. */
export function SearchableSelect(props: SearchableSelectProps) {
  const { value, onValueChange, disabled = false, required = false, loading = false } = props;
  const { placeholder = 'Select an option', allowClear, clearLabel = 'Clear selection' } = props;
  const field = useFieldControl();
  const fieldLabel = useFieldLabel();
  // An empty field label becomes undefined here, so that the ?? fallbacks further down reach the
  // placeholder.
  const name = props['aria-label'] ?? (fieldLabel || undefined);
  const [opened, setOpened] = useState(false);
  // Set when the form check fails on this field, and reset by the next choice. An untouched
  // required field thus shows no error.
  const [tried, setTried] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const search = useRef<HTMLInputElement>(null);
  const selectionId = useId();
  const errorId = useId();
  // Disabling hides the dialog at once, whatever opened says.
  const open = opened && !disabled;
  // The value's label may still be on its way: a code isn't shown in its place.
  const known =
    loading && !props.valueLabel ? props.options : withCurrentOption(props.options, value, props.valueLabel);
  // Known options with an empty value are dropped, so that only one row stands for no choice. With
  // A and B known, the list is the clear row, A, B.
  const options = allowClear
    ? [{ value: '', label: clearLabel }, ...known.filter(option => option.value)]
    : known;
  // With allowClear an empty value finds the clear row: the button then shows clearLabel, not the
  // placeholder, and counts as chosen for data-enter-advance.
  const chosen = options.find(option => option.value === value);
  // The caller's error goes before the field's own message. That one also vanishes when the caller
  // sets a value by itself, as it depends on value being empty.
  const error = props.error || (tried && required && !value ? 'Choose an option.' : null);

  const refuseEmpty = (event: FormEvent<HTMLInputElement>) => {
    // Keeps the browser's own message away; the text under the button takes its place.
    event.preventDefault();
    setTried(true);
    // The browser reports each invalid control separately. Every empty select shows its message,
    // but only the first one takes the focus and opens.
    if (!isFirstInvalid(event.currentTarget)) return;
    button.current?.focus();
    setOpened(true);
  };

  /** Typing begins the search: the box has the focus before the letter is written. */
  const searchFor = (event: KeyboardEvent) => {
    const { key, altKey, ctrlKey, metaKey } = event;
    // Counts code points, so "é" or an emoji is one character, while "Enter" or "Tab" is longer
    // and is left alone. Space stays with the button, which it clicks and so opens.
    if (altKey || ctrlKey || metaKey || key === ' ' || [...key].length !== 1) return;
    // The dialog has to be drawn within this key press, or there may be no search box to focus
    // yet. The key isn't prevented, so the browser writes the letter into the box that now has the
    // focus.
    flushSync(() => setOpened(true));
    search.current?.focus();
  };

  // Shared by pointer and keyboard choices. It doesn't move the focus; returnWith adds that.
  const take = (option: PickOption) => {
    onValueChange(option.value);
    setTried(false);
    setOpened(false);
  };

  /** The choice counts at once: what comes next, such as the next field or a save, must already see the new value. */
  const returnWith = (option: PickOption | undefined) => {
    // Without an option the dialog just closes and the value stays as it was.
    flushSync(() => {
      if (option) take(option);
      else setOpened(false);
    });
    button.current?.focus();
  };

  // Called by the picker for a save key, or for Tab after a name was typed. The option is
  // undefined when nothing was typed, and then the value is kept.
  const leave = (press: KeyboardEvent, option: PickOption | undefined) => {
    returnWith(option);
    // Tab needs no help: the browser takes it on from the button.
    if (!isSaveKey(press)) return;
    // The first press ends here, since a copy of it follows; otherwise one key could ask for two
    // saves.
    press.preventDefault();
    press.stopPropagation();
    const { key, code, altKey, shiftKey, ctrlKey, metaKey } = press;
    // Sent only after returnWith has closed the dialog and focused the button, so that the save
    // doesn't start from inside the search box.
    dispatchPress({ key, code, altKey, shiftKey, ctrlKey, metaKey });
  };

  return (
    <div className={styles.select}>
      <button
        ref={button}
        id={props.id ?? field.id}
        type="button"
        role="combobox"
        aria-label={props['aria-label']}
        aria-haspopup="dialog"
        aria-expanded={open}
        aria-describedby={classNames(selectionId, error && errorId, field['aria-describedby'])}
        aria-invalid={error ? true : field['aria-invalid']}
        data-enter-advance={chosen ? '' : undefined}
        disabled={disabled}
        className={classNames(fieldInputClass, styles.button, props.className)}
        onClick={() => setOpened(true)}
        onKeyDown={searchFor}
      >
        <span className={classNames(styles.chosen, !chosen && styles.none)}>
          {chosen?.label ?? (loading ? 'Loading…' : placeholder)}
        </span>
        <ChoicesIcon />
      </button>
      <span id={selectionId} className={unseen.unseen}>
        {chosen ? `Selected: ${chosen.label}` : 'No option selected'}
      </span>
      {/* This input takes part in the form's checks, which pass hidden ones by. */}
      <input
        ref={input => {
          // The inline ref is a new function on each render, so React runs it again and the lookup
          // always reads the current options. An id that they lack gives null.
          if (input) choiceNames.set(input, id => options.find(option => option.value === id)?.label ?? null);
        }}
        aria-hidden="true"
        tabIndex={-1}
        className={unseen.unseen}
        name={props.name ?? field.name}
        value={value}
        required={required}
        disabled={disabled}
        onChange={() => {}}
        onInvalid={refuseEmpty}
      />
      {error && (
        <span id={errorId} className={styles.error}>
          {error}
        </span>
      )}
      <Dialog open={open} onOpenChange={setOpened}>
        <DialogContent initialFocus={search} className={styles.dialog}>
          <DialogHeader className={styles.header}>
            <DialogTitle>{name ?? placeholder}</DialogTitle>
            <ContextHelp label={`Help choosing ${name ?? 'an option'}`}>
              <PickerHelp search={search}>
                {value && !props.options.some(option => option.value === value) && (
                  <p>The saved value is outside the available list. Keep it or choose another option.</p>
                )}
              </PickerHelp>
            </ContextHelp>
          </DialogHeader>
          <VirtualizedPicker
            options={options}
            value={value}
            searchInputRef={search}
            searchPlaceholder={props.searchPlaceholder}
            loading={loading}
            disabled={disabled}
            error={props.error}
            aria-label={name ?? placeholder}
            onLeave={leave}
            onSelect={(option, byKey) => {
              // A click takes the option and goes no further. Only a choice by key moves on to the
              // next field.
              if (!byKey) return take(option);
              returnWith(option);
              // Must follow returnWith: the advance starts from the button, whose
              // data-enter-advance is set by the drawing that the choice has just caused.
              if (button.current) advance(button.current);
            }}
          />
        </DialogContent>
      </Dialog>
    </div>
  );
}

function PickerHelp({
  search,
  children,
}: {
  /**
   * Read only on the click, as the search box may not exist yet when the help is drawn.
   */
  search: React.RefObject<HTMLInputElement | null>;
  children: ReactNode;
}) {
  return (
    <>
      <p>
        Type a name or code. Use the arrow keys or Page Up and Page Down to move through matches, then Enter
        to choose. Escape keeps the current value.
      </p>
      <p>With an empty search, Home and End jump to the first and last choices.</p>
      {children}
      <Button look="link" onClick={() => search.current?.focus()}>
        Search options
      </Button>
    </>
  );
}
