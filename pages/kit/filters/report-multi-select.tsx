/*
 * Shows a filter as a button that sums up the choice and opens a dialog with a searchable list.
 * The chosen values belong to the caller: they come in as `value`, and each pick sends a whole new
 * list through `onChange` at once. The only state kept here is whether the dialog is open, so
 * closing it has nothing to save or undo. `ReportMultiSelect` passes its props on unchanged to
 * `ChoiceDialog`, and both read an empty list as "all", or as "none" where `pickLabel` is given.
 */
import { useId, useRef, useState } from 'react';
import type { PickOption } from '../choose/fuzzy-search';
import { toggleValue } from '../choose/picker-keys';
import { VirtualizedPicker } from '../choose/virtualized-picker';
import { Button } from '../fields/button';
import { ContextHelp } from '../fields/context-help';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../fields/dialog';
import { Field, fieldInputClass } from '../fields/field';
import { ChoicesIcon } from '../fields/icons';
import { Label } from '../fields/label';
import { classNames } from '../theme/class-names';
import styles from './report-multi-select.module.css';

interface ReportMultiSelectProps {
  label: string;
  /** The name of no choice, which means all. */
  allLabel: string;
  /** What the field says instead where no choice means none. */
  pickLabel?: string | undefined;
  /** The chosen values, in the order in which they were chosen. */
  value: readonly string[];
  options: readonly PickOption[];
  /**
   * Gets the complete list after the change, not the value that was picked; an empty list clears
   * the filter.
   */
  onChange: (values: string[]) => void;
  loading?: boolean | undefined;
  error?: string | null | undefined;
  /** The field is low enough for a row of filters. */
  dense?: boolean;
  className?: string | undefined;
  /** The key "Filters" goes to this filter first. */
  autoFocus?: boolean;
}

/** A filter by any number of values out of a long list. */
export function ReportMultiSelect(props: ReportMultiSelectProps) {
  const { label, value, dense = false, className, autoFocus = false } = props;
  const [open, setOpen] = useState(false);
  // Ties the label to the button in both layouts, so a click on the label reaches the button.
  const buttonId = useId();
  const text = choiceText(props);
  // `aria-label` replaces the button's content for a screen reader, so the dense form repeats the
  // choice in it, such as "Party: 3 selected". `data-autofocus` is left out altogether when
  // undefined, as its mere presence would mark the button.
  const control = (
    <button
      id={buttonId}
      type="button"
      aria-label={dense ? `${label}: ${text}` : label}
      aria-haspopup="dialog"
      aria-expanded={open}
      aria-keyshortcuts="F2"
      data-enter-advance=""
      data-autofocus={autoFocus ? '' : undefined}
      className={classNames(
        styles.button,
        dense ? classNames(fieldInputClass, styles.dense) : styles.roomy,
        value.length > 0 && styles.chosen,
      )}
      onClick={() => setOpen(true)}
    >
      <span className={styles.text}>{text}</span>
      <ChoicesIcon />
    </button>
  );
  return (
    <div className={className}>
      {dense ? (
        <Field label={label} htmlFor={buttonId}>
          {control}
        </Field>
      ) : (
        <div className={styles.stacked}>
          <Label htmlFor={buttonId}>{label}</Label>
          {control}
        </div>
      )}
      <Dialog open={open} onOpenChange={setOpen}>
        <ChoiceDialog {...props} />
      </Dialog>
    </div>
  );
}

function ChoiceDialog(props: ReportMultiSelectProps) {
  const { label, allLabel, pickLabel, value, options, onChange, dense = false } = props;
  // Both clearing buttons send an empty list; the wording follows what an empty list means to this
  // filter.
  const clearLabel = pickLabel ? 'Select none' : allLabel;
  // Shared by three users: the dialog focuses it on opening, the picker attaches it to its search
  // box, and `choose` selects its text.
  const search = useRef<HTMLInputElement>(null);
  const searchId = useId();
  const findLabel = `Find ${label.toLowerCase()}`;
  const choose = (option: PickOption) => {
    // The search text is selected, so that what is typed next looks for the next choice.
    search.current?.select();
    // Starts from the `value` of the last render, so the caller must pass the new list back before
    // the next pick, or that pick would build on the old one.
    onChange(toggleValue(value, option.value));
  };
  return (
    <DialogContent initialFocus={search} className={styles.dialog}>
      <DialogHeader className={styles.header}>
        <DialogTitle>{label}</DialogTitle>
        <ContextHelp label={`${label} selection help`}>
          <p>Selections update the report immediately. Closing this list keeps your changes.</p>
          <Button look="link" onClick={() => onChange([])}>
            {clearLabel}
          </Button>
        </ContextHelp>
      </DialogHeader>
      <Label htmlFor={searchId}>{findLabel}</Label>
      <VirtualizedPicker
        options={options}
        selectedValues={value}
        onSelect={choose}
        searchInputRef={search}
        searchInputId={searchId}
        searchPlaceholder="Find by name…"
        aria-label={findLabel}
        loading={props.loading}
        error={props.error}
        rowHeight={dense ? 26 : 36}
        renderOption={option => <span className={styles.option}>{option.label}</span>}
      />
      <DialogFooter className={styles.footer}>
        <Button onClick={() => onChange([])}>{clearLabel}</Button>
        <span role="status">
          {value.length ? `${value.length} selected` : pickLabel ? 'None selected' : 'All selected'}
        </span>
        <DialogClose render={<Button look="primary" />}>Done</DialogClose>
      </DialogFooter>
    </DialogContent>
  );
}

/**
 * With no value it gives the general label, with one its name, and with more a count: three values
 * give "3 selected". The test is against `undefined`, so an empty string would still count as a
 * choice.
 */
function choiceText({ value, options, allLabel, pickLabel }: ReportMultiSelectProps): string {
  const [only, second] = value;
  if (only === undefined) return pickLabel ?? allLabel;
  if (second !== undefined) return `${value.length} selected`;
  // A value that the options lack, for example while they are still loading, is shown as it
  // stands.
  return options.find(option => option.value === only)?.label ?? only;
}
