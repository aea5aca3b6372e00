import { type FormEvent, type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { ApiError, errorMessage } from '~/runtime/books/api-error';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { stableStringify } from '~/runtime/drafts/stable-json';
import { Button } from '../fields/button';
import { EMPTY_FIELD, type FieldErrors, FieldErrorsContext } from '../fields/field-control';
import { savesDialog } from '../keyboard/dialog-save';
import { handleFormKeyDown } from '../keyboard/enter-navigation';
import type { FocusRule } from '../keyboard/focus-rules';
import { isPlainEnter } from '../keyboard/key-event';
import { KeyHint, shortcutProps } from '../keyboard/key-hint';
import { focusAndSelect, isFirstInvalid } from '../keyboard/page-elements';
import { useScreenKeys } from '../keyboard/screen-keys';
import { findAutofocusTarget, focusLateStart } from '../keyboard/screen-start';
import { holdNextRecord } from '../keyboard/typed-on';
import { useEditsBeingSaved, useEditsUntilSaved } from '../question/unsaved-edits';
import { classNames } from '../theme/class-names';
import { useDoubts } from './doubts';
import styles from './entry-form.module.css';
import { useFocusAfterSaving } from './focus-after-saving';
import { useForgottenAfterSignIn } from './forgotten-after-sign-in';
import { changesOfForm, tellOverruled } from './overruled';
import { usePausedFields } from './paused-fields';

interface EntryFormProps {
  /** The form's id, for a button elsewhere that saves it in place of its own: `<Button type="submit" form={id}>`. */
  id?: string | undefined;
  /** The form's accessible name, where the screen's heading doesn't say it all. */
  label?: string | undefined;
  /**
   * Saves what was typed. The form calls it once the fields have passed their own checks, and never twice at a time.
   * What it throws is shown: beside the fields that the failure names, else over the buttons. When it changes a saved
   * record, it asks the `withOwnChanges` that it gets: the user is then told what somebody else had set in the same
   * fields. What only the books doubt, it asks by `askFirst`. A save that leads to another screen answers a function
   * that opens it: whoever has chosen one himself meanwhile gets to that.
   */
  onSave: (withOwnChanges: WithOwnChanges, askFirst: AskFirst) => Promise<unknown>;
  /**
   * The values that are typed. Whoever leaves the screen while they differ from the first ones is asked, and while they
   * are being saved he waits for that; see `useUnsavedEdits`.
   */
  values?: unknown;
  /** The names of those choices in the address without which the form wouldn't be on the screen. */
  choices?: readonly string[] | undefined;
  saveLabel?: string | undefined;
  /** Saving the form deletes something, and its button looks like that. */
  deletes?: boolean | undefined;
  /** The button's text while the form is saved. */
  savingLabel?: string | undefined;
  /** False while something is missing that the user can't fill in here. */
  canSave?: boolean | undefined;
  /** The fields can be read, but nothing is saved. */
  readOnly?: boolean | undefined;
  /** After a save the next entry begins at the first field; otherwise the focus stays where it was. */
  startsOver?: boolean | undefined;
  /** Other buttons, such as "Cancel". Enter passes them by. */
  actions?: ReactNode;
  className?: string | undefined;
  children: ReactNode;
}

/** Stops the save at those doubts that the user hasn't answered yet, which are given by the names of their fields. */
export type AskFirst = (doubts: FieldErrors) => void;

class DoubtedFields extends Error {
  constructor(readonly fields: FieldErrors) {
    super('The user is asked first.');
  }
}

type FormControl = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** Fields that are filled with Enter and saved with the save key, wherever the focus is. */
export function EntryForm(props: EntryFormProps) {
  const {
    id,
    label,
    onSave,
    values,
    choices,
    saveLabel = 'Save',
    savingLabel = 'Saving…',
    deletes = false,
    canSave = true,
    readOnly = false,
    startsOver = false,
    actions,
    className,
    children,
  } = props;
  const form = useRef<HTMLFormElement>(null);
  const [saving, setSaving] = useState(false);
  const [errors, setErrors] = useState<FieldErrors>({});
  const [failure, setFailure] = useState('');
  const noteReason = useForgottenAfterSignIn(() => setFailure(''));
  const focusAfterSaving = useFocusAfterSaving(saving || readOnly);
  usePausedFields(readOnly, saving);
  const { newDoubts, isUnread } = useDoubts();
  const now = stableStringify(values);
  const [first] = useState(now);
  const isUnsaved = values !== undefined && (saving || now !== first);
  const goOn = useEditsUntilSaved(isUnsaved, { saving, choices });
  useEditsBeingSaved(saving);

  useEffect(() => {
    // A screen that had to load something first found no field to begin at until now.
    focusLateStart();
  }, []);

  const submit = () => form.current?.requestSubmit();
  const isHere: FocusRule = ({ element }) =>
    !element?.closest('form') || element.closest('form') === form.current;
  const saveKey = { run: submit, enabled: !saving && canSave, when: isHere };
  useScreenKeys({ save: readOnly ? undefined : { ...saveKey, ...(deletes && { label: saveLabel }) } });

  const pressKey = (event: KeyboardEvent<HTMLFormElement>) => {
    if (!savesDialog(event)) return handleFormKeyDown(event);
    event.preventDefault();
    submit();
  };

  const save = async (event: FormEvent<HTMLFormElement>) => {
    // Forms of dialogs that were opened from here tell of their saves, too: those events aren't about this form.
    if (event.target !== event.currentTarget) return;
    event.preventDefault();
    if (saving || readOnly || !canSave) return;
    const element = event.currentTarget;
    // A field may write its value in another form once it is left, which is no change of it.
    const typed = values === undefined ? typedIn(element) : now;
    if (isUnread(typed)) return;
    const doubtful = freshOf(doubtsIn(element), doubts => newDoubts(doubts, typed));
    const first = firstNamed(element, doubtful);
    if (first) {
      setFailure('');
      setErrors(doubtful);
      holdNextRecord();
      return focusAndSelect(first);
    }
    const focused = document.activeElement;
    setSaving(true);
    setErrors({});
    setFailure('');
    try {
      const { withOwnChanges, overruled } = changesOfForm(element);
      const open = await onSave(withOwnChanges, doubts => {
        const fresh = freshOf(doubts, found => newDoubts(found, typed));
        if (firstNamed(element, fresh)) throw new DoubtedFields(fresh);
      });
      tellOverruled(overruled);
      await goOn(open);
      // The save may have taken away the field that had the focus.
      focusAfterSaving(
        () => (startsOver || !focused?.isConnected ? findAutofocusTarget(element) : null) ?? focused,
      );
    } catch (error) {
      const wrong = errorsByField(error, element);
      setErrors(wrong.fields);
      setFailure(wrong.sentence);
      noteReason(error);
      holdNextRecord();
      focusAfterSaving(() => firstNamed(element, wrong.fields) ?? focused);
    }
    setSaving(false);
  };

  const showRefusal = (event: FormEvent) => {
    const { target } = event;
    // Other controls, which have no field to be typed into, say by themselves what they lack.
    if (!isFormControl(target) || !target.name || target.tabIndex < 0) return;
    // The sentence stands beside the field, where the browser's bubble would cover the next one.
    event.preventDefault();
    const sentence = problemOf(target);
    const first = isFirstInvalid(target);
    if (first) setFailure('');
    // Of several empty fields only the first says so: seven times the same sentence would push the buttons away. Those
    // that have a reason of their own are all marked at once.
    if (!first && target.validity.valueMissing && !target.title) return;
    // What an earlier check found may have been put right by another field.
    setErrors(before => ({ ...(!first && before), [target.name]: sentence }));
    if (!first) return;
    holdNextRecord();
    focusAndSelect(target);
  };
  const forgetError = ({ target }: FormEvent) => {
    // The failure was about what stood here before.
    setFailure('');
    if (isFormControl(target) && errors[target.name]) setErrors({ ...errors, [target.name]: '' });
  };

  return (
    <FieldErrorsContext value={errors}>
      <form
        ref={form}
        id={id}
        aria-label={label}
        data-filled-in=""
        autoComplete="off"
        aria-busy={saving}
        className={classNames(styles.form, className)}
        onKeyDown={pressKey}
        onSubmit={save}
        onInput={forgetError}
        onInvalidCapture={showRefusal}
      >
        <fieldset disabled={saving || readOnly} className={styles.fields}>
          {children}
        </fieldset>
        <div className={styles.end}>
          {failure && (
            <p role="alert" className={styles.failure}>
              {failure}
            </p>
          )}
          {!readOnly && !id && (
            <Button
              type="submit"
              look={deletes ? 'destructive' : 'primary'}
              disabled={saving || !canSave}
              className={styles.save}
              {...shortcutProps('save')}
            >
              {saving ? savingLabel : saveLabel}
              <KeyHint job="save" />
            </Button>
          )}
          {actions && (
            // The buttons are off while the form is saved: whoever left by them would never hear that the save was
            // refused.
            <fieldset data-enter-skip="" disabled={saving} className={styles.actions}>
              {actions}
            </fieldset>
          )}
        </div>
      </form>
    </FieldErrorsContext>
  );
}

/** The key handler of a form's last field, where nothing is left to check before saving. */
export function saveOnEnter(event: KeyboardEvent<HTMLInputElement>): void {
  if (!isPlainEnter(event)) return;
  event.preventDefault();
  event.currentTarget.form?.requestSubmit();
}

/** Groups of fields beside each other where the window is wide enough. */
export function FieldColumns({ children }: { children: ReactNode }) {
  return (
    <div data-field-columns="" className={styles.columns}>
      {children}
    </div>
  );
}

/** Fields that belong together, under their name. */
export function FieldSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className={styles.section}>
      <h2>{title}</h2>
      <FieldRows>{children}</FieldRows>
    </section>
  );
}

/** Fields under each other, their controls in one column and what is wrong with them beside it. */
export function FieldRows({ children }: { children: ReactNode }) {
  return (
    <div className={styles.rows}>
      <div className={styles.grid}>{children}</div>
    </div>
  );
}

/** What a failure says of the fields that the form has, and the sentence for everything else. */
function errorsByField(error: unknown, form: HTMLFormElement): { fields: FieldErrors; sentence: string } {
  if (error instanceof DoubtedFields) return { fields: error.fields, sentence: '' };
  const data =
    error instanceof ApiError && typeof error.data === 'object' ? Object.entries(error.data ?? {}) : [];
  const fields: Record<string, string> = {};
  for (const [name, { message }] of data) {
    if (typeof message === 'string' && form.elements.namedItem(name)) fields[name] = message;
  }
  const known = data.length > 0 && data.length === Object.keys(fields).length;
  return { fields, sentence: known && error instanceof Error ? error.message : errorMessage(error) };
}

/** What stands in the fields of a form. */
function typedIn(form: HTMLFormElement): unknown {
  return controlsOf(form).map(control => [control.value, 'checked' in control && control.checked]);
}

/** The doubts that the controls of a form carry. */
function doubtsIn(form: HTMLFormElement): FieldErrors {
  const doubtful = controlsOf(form).filter(({ dataset }) => dataset.doubt);
  return Object.fromEntries(doubtful.map(({ name, dataset }) => [name, dataset.doubt ?? '']));
}

/** Those of the doubts that `newDoubts` leaves. */
function freshOf(doubts: FieldErrors, newDoubts: (doubts: string[]) => string[]): FieldErrors {
  const fresh = newDoubts(Object.values(doubts));
  return Object.fromEntries(Object.entries(doubts).filter(([, doubt]) => fresh.includes(doubt)));
}

function controlsOf(form: HTMLFormElement): FormControl[] {
  return [...form.elements].filter(isFormControl);
}

function firstNamed(form: HTMLFormElement, errors: FieldErrors): FormControl | undefined {
  return controlsOf(form).find(({ name }) => errors[name]);
}

/** What a field's own check found. The browser would say it in its own language, and of a pattern nothing. */
function problemOf(control: FormControl): string {
  const { type, title, validity, validationMessage } = control;
  const { valueMissing, patternMismatch, tooShort, typeMismatch } = validity;
  if (title && (valueMissing || patternMismatch || tooShort)) return title;
  if (valueMissing) return type === 'select-one' ? 'Choose one.' : EMPTY_FIELD;
  if (tooShort && 'minLength' in control) return `Type at least ${control.minLength} characters.`;
  if (typeMismatch && type === 'email') return 'An e-mail looks like name@example.com.';
  return validationMessage;
}

function isFormControl(target: unknown): target is FormControl {
  return (
    target instanceof HTMLInputElement ||
    target instanceof HTMLSelectElement ||
    target instanceof HTMLTextAreaElement
  );
}
