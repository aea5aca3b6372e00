import { formatDate } from '@zarvo/values/format';
import {
  type OverruledField,
  overruledFields,
  type WithOwnChanges,
  withOwnChanges,
} from '~/runtime/books/own-changes';
import { choiceNames } from '../fields/field-control';
import { formatReportQuantity } from '../figures/formats';
import { toast } from '../toast/toast';

/** What somebody else had set where the user's own value stands now. */
export interface OverruledValue {
  /** The value's name: "Phone", "M.R.P. of Neem Oil 1LTR". */
  readonly label: string;
  /** The value as the screen writes it, empty for none; null where the screen has no name for it. */
  readonly text: string | null;
}

/** Time to read the sentence, also where the save has led to another screen. */
const TOLD_MS = 15_000;
const MOST_TOLD = 3;
const ISO_DATE = /^\d{4}-\d{2}-\d{2}$/;

/**
 * Tells the user what his save has replaced. The save stands: whoever was second decides whether the other one was
 * right.
 */
export function tellOverruled(values: readonly OverruledValue[]): void {
  if (values.length) toast.info(overruledSentence(values), { durationMs: TOLD_MS });
}

export function overruledSentence(values: readonly OverruledValue[]): string {
  const told = values.slice(0, MOST_TOLD).map(({ label, text }) => {
    if (text === null) return `changed ${label}`;
    return text ? `set ${label} to ${text}` : `emptied ${label}`;
  });
  const left = values.length - told.length;
  if (left) told.push(`changed ${left} more`);
  const last = told.pop();
  const all = told.length ? `${told.join(', ')} and ${last}` : last;
  return `Somebody had meanwhile ${all}: what you typed stands now.`;
}

/** Serves one save of a form: its `withOwnChanges` notes what the user's own values replace. */
export function changesOfForm(form: HTMLFormElement) {
  const overruled: OverruledValue[] = [];
  const noting: WithOwnChanges = (newest, typed, seen) => {
    // The form's labels are read at once: the save may lead to another screen, and they go with the form.
    overruled.push(...valuesInForm(form, overruledFields(newest, typed, seen)));
    return withOwnChanges(newest, typed, seen);
  };
  return { withOwnChanges: noting, overruled };
}

/**
 * The values, called by the labels of the form's fields. Those that have no field follow from others, and are left out.
 */
function valuesInForm(form: HTMLFormElement, fields: readonly OverruledField[]): OverruledValue[] {
  return fields.flatMap(({ field, theirs }) => {
    const control = form.elements.namedItem(field);
    if (!(control instanceof Element)) return [];
    const label = control.ariaLabel ?? control.closest('[data-field]')?.querySelector('label')?.textContent;
    return label ? [{ label, text: valueText(control, theirs) }] : [];
  });
}

function valueText(control: Element, value: unknown): string | null {
  // A quantity's sign tells whether goods came or went. The entry as a whole says that, and no field shows it.
  if (typeof value === 'number') return formatReportQuantity(Math.abs(value));
  if (typeof value !== 'string') return null;
  if (control instanceof HTMLSelectElement) {
    return [...control.options].find(option => option.value === value)?.text ?? null;
  }
  const nameOf = choiceNames.get(control);
  if (nameOf) return nameOf(value);
  return ISO_DATE.test(value) ? formatDate(value) : value;
}
