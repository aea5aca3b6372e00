/*
 * Shows the company's stored particulars as a form, lays the user's unsaved typing over them, and
 * saves the differences. What is typed is kept as a sparse map by field key, so the changed keys,
 * the problems, the missing fields and the Save button's state are all worked out anew on each
 * render. Saving sends up to three calls in a fixed order, rereads the company, and only then
 * drops the typed texts. While the books aren't set up yet, the same form also collects the
 * categories for which saving creates them.
 */
import { useQueryClient } from '@tanstack/react-query';
import { changeCompanyParticulars, correctCompanyGstin } from '@zarvo/native-contract/books/company/company';
import { setUpBooks } from '@zarvo/native-contract/books/onboarding/onboarding';
import { GSTIN_PATTERN, gstinDoubt } from '@zarvo/values/gstin';
import { type ReactNode, useState } from 'react';
import { companyFieldName } from '~/frame/company-field-names';
import { onboardingQuery, useNextFirstStep, useOnboarding } from '~/frame/first-steps';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Checkbox } from '~/kit/fields/checkbox';
import { Field } from '~/kit/fields/field';
import { TextField, TextInput } from '~/kit/fields/text-field';
import { doubtProps } from '~/kit/form/doubts';
import { EntryForm, FieldColumns, FieldSection } from '~/kit/form/entry-form';
import { KeyHint, SaveHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { typeAheadOf } from '~/kit/keyboard/keys-ahead';
import { KeyLegend } from '~/kit/legend/key-legend';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { classNames } from '~/kit/theme/class-names';
import { tellNotTaken } from '~/kit/toast/tell-not-taken';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { companyInfoQuery, useCompanyInfo } from '~/runtime/company/company-info';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import styles from './company.module.css';
import {
  ADDRESS_FIELDS,
  changedParticulars,
  OTHER_SECTIONS,
  type ParticularField,
  particularProblems,
  STATE_CODE_FIELD,
  sentenceCase,
  TAX_FIELDS,
} from './model';
import { ParticularInput } from './particular-input';

const TITLE = 'Company Details';
const FORM_ID = 'company-details';
/**
 * One shared empty map serves as the first state, as the reset after saving and as the stand-by
 * while the company loads. It must never be changed in place; the setters below copy a map before
 * adding to it.
 */
const NOTHING: ReadonlyMap<string, string> = new Map();

export function Screen() {
  const queries = useQueryClient();
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { data: company, error } = useCompanyInfo();
  const { data: steps } = useOnboarding();
  const goToNextStep = useNextFirstStep('details');
  // Holds only the keys that were typed into. A key that is absent shows the stored text, so a
  // reread of the company reaches the untouched fields without disturbing the others.
  const [typed, setTyped] = useState(NOTHING);
  /** What stood in each field before it was typed into. */
  const [seen, setSeen] = useState(NOTHING);
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const [saving, setSaving] = useState(false);
  const [saved, setSaved] = useState(false);

  const stored = company?.map ?? NOTHING;
  // The choice between the correctable GSTIN field and the fixed one rests on this stored value,
  // not on the typed one. Otherwise the input would vanish under the user's hands as soon as the
  // typed text raised no more doubt.
  const ownGstin = (stored.get('gstin') ?? '').trim();
  const gstin = typed.get('gstin') ?? ownGstin;
  // The fallback is ?? and not ||, so a field that was cleared stays empty: a typed '' wins over
  // the stored text.
  const textOf = (key: string) => typed.get(key) ?? stored.get(key) ?? '';
  const changed = changedParticulars(typed, stored);
  const problems = particularProblems(typed, changed, gstin);
  // Who skipped the first steps comes here for them later.
  const settingUp = steps?.books === false;
  // Ticks count only while the books are known not to be set up. Until the onboarding answer has
  // come, settingUp is false and the list is empty; ticks left from before can't be sent once the
  // books exist.
  const categories = settingUp ? ticked : [];
  // Missing keys are marked only while the first steps are active and this one is undone. The test
  // uses the text now in the field, so a mark goes with the first character typed, while spaces
  // alone leave it standing.
  const needed =
    steps?.active && !steps.steps.details ? steps.missing.filter(key => !textOf(key).trim()) : [];
  // Typing the stored GSTIN back in makes this false again, so there is then nothing to correct.
  const isCorrected = gstin !== ownGstin;
  const canSave = changed.length > 0 || categories.length > 0 || isCorrected;

  // Sends the GSTIN first, then the particulars, then the new books, each awaited and each skipped
  // when it has nothing to send. A call that fails throws past the resets below, so the typed
  // texts and the ticks stay in the form for another try.
  const save = async (withOwnChanges: WithOwnChanges) => {
    setSaving(true);
    try {
      if (isCorrected) await callBooks(correctCompanyGstin, { body: { gstin } });
      if (changed.length) {
        // Builds three records with the same keys, those that changed: the text stored now, the
        // text typed, and the text that stood there when typing began. The first and last differ
        // if the company was reread in between. A key that a map lacks becomes ''.
        const textsIn = (texts: ReadonlyMap<string, string>) =>
          Object.fromEntries(changed.map(key => [key, texts.get(key) ?? '']));
        const body = withOwnChanges(textsIn(stored), textsIn(typed), textsIn(seen));
        await callBooks(changeCompanyParticulars, { body });
      }
      if (categories.length) await callBooks(setUpBooks, { body: { categories: [...categories] } });
      // The fields show what the books hold now, in place of what was typed.
      await queries.invalidateQueries({ queryKey: companyInfoQuery.queryKey }, { cancelRefetch: false });
      // Cleared only after the reread was awaited; done earlier, the fields would fall back to the
      // old stored texts for a moment.
      setTyped(NOTHING);
      setTicked([]);
      setSaved(true);
      // The follow-up is handed back instead of being run here. It answers true if the next first
      // step was opened; otherwise it has the onboarding state read again, when books were being
      // set up, and answers false. The settingUp it sees is that of the render in which the save
      // began.
      return async () => {
        if (await goToNextStep()) return true;
        if (settingUp) await queries.invalidateQueries(onboardingQuery);
        return false;
      };
    } finally {
      // Runs after a failure as well, so that the Save button doesn't stay disabled.
      setSaving(false);
    }
  };
  // Every change of a field passes through here, the GSTIN's too, and takes back the "saved"
  // message.
  const type = (key: string, text: string) => {
    setSaved(false);
    // Only the first change of a key records what stood there; later keystrokes must not replace
    // it, since the stored text may have changed meanwhile. After a save the typed map is empty,
    // so the next change records afresh over the old entry.
    if (!typed.has(key)) setSeen(new Map(seen).set(key, stored.get(key) ?? ''));
    setTyped(new Map(typed).set(key, text));
  };
  const tick = (category: string, on: boolean) => {
    setSaved(false);
    setTicked(on ? [...ticked, category] : ticked.filter(other => other !== category));
  };
  // Connects one field definition with the typed text, its problem and its mark. The first address
  // line is the one that asks for the focus when the form opens.
  const inputOf = (field: ParticularField) => (
    <ParticularInput
      field={field}
      value={textOf(field.key)}
      problem={problems.get(field.key)}
      needed={needed.includes(field.key)}
      begins={field.key === 'address_1'}
      onChange={text => type(field.key, text)}
    />
  );
  // A field with a companion shares its line with it. The companion gets a Field of its own inside
  // the outer one, so that it keeps its own label and name.
  const fieldsOf = (fields: readonly ParticularField[]) =>
    fields.map(field => (
      <Field key={field.key} label={field.label} name={field.key}>
        {field.beside ? (
          <div className={styles.line}>
            {inputOf(field)}
            <Field label={field.beside.label} name={field.beside.key} width="13rem">
              {inputOf(field.beside)}
            </Field>
          </div>
        ) : (
          inputOf(field)
        )}
      </Field>
    ));

  return (
    <>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} help={<Help settingUp={settingUp} />}>
        {!readOnly && (
          <button
            type="submit"
            form={FORM_ID}
            disabled={saving || !canSave}
            className={classNames(toolbarButtonClass('primary'), styles.save)}
            {...shortcutProps('save')}
          >
            {saving ? (
              'Saving…'
            ) : (
              <>
                Save <KeyHint job="save" />
              </>
            )}
          </button>
        )}
      </WorkbenchHeader>
      {error && (
        <p role="alert" className={styles.error}>
          {errorMessage(error)}
        </p>
      )}
      <EntryForm
        id={FORM_ID}
        label="Company details"
        readOnly={readOnly}
        canSave={canSave}
        values={[changed.map(textOf), categories, isCorrected && gstin]}
        onSave={withOwnChanges => typeAheadOf(() => save(withOwnChanges), tellNotTaken)}
      >
        <FieldColumns>
          <div>
            <FieldSection title="Address">
              <FixedField label="Name" value={stored.get('name') ?? ''} />
              {gstinDoubt(ownGstin) ? (
                <WrongGstinField
                  value={gstin}
                  isCorrected={isCorrected}
                  onText={text => type('gstin', text)}
                />
              ) : (
                <FixedField label="GSTIN" value={gstin} />
              )}
              {gstin ? (
                <FixedField label="State code" value={gstin.slice(0, 2)} />
              ) : (
                fieldsOf([STATE_CODE_FIELD])
              )}
              {fieldsOf(ADDRESS_FIELDS)}
            </FieldSection>
            <FieldSection title="Phones and tax numbers">{fieldsOf(TAX_FIELDS)}</FieldSection>
            {settingUp && (
              <FieldSection title="What the shop sells">
                <Field label="Sells">
                  <div className={styles.checks}>
                    {steps.categories.map(category => (
                      <Checkbox
                        key={category}
                        label={sentenceCase(category)}
                        data-enter-advance=""
                        checked={ticked.includes(category)}
                        onCheckedChange={on => tick(category, on)}
                      />
                    ))}
                  </div>
                </Field>
              </FieldSection>
            )}
          </div>
          <div>
            {OTHER_SECTIONS.map(({ title, fields }) => (
              <FieldSection key={title} title={title}>
                {fieldsOf(fields)}
              </FieldSection>
            ))}
          </div>
        </FieldColumns>
      </EntryForm>
      <div role="status" className={styles.status}>
        <span>{statusText()}</span>
        {problems.size > 0 && (
          <span>
            {problems.size === 1 ? [...problems.values()][0] : `${problems.size} fields need correcting`}
          </span>
        )}
        {needed.length > 0 && <span>A bill needs: {needed.map(companyFieldName).join(', ')}.</span>}
      </div>
      <KeyLegend keys={['next', 'move', 'edit', 'stopEdit', 'save', 'back']} />
    </>
  );

  // The first case that fits wins, so the order matters: read-only comes before everything, and
  // "saved" gives way as soon as there is something new to save. The function stands after the
  // return and can still be called above it, because function declarations are hoisted.
  function statusText(): ReactNode {
    if (readOnly) return 'Read-only copy: change these in the desktop app.';
    if (saved && !canSave) return 'Company details saved.';
    if (settingUp && !categories.length)
      return 'Tick what the shop sells: saving sets up a sale, purchase and return book for each.';
    if (!canSave) return null;
    const books = categories.map(sentenceCase).join(', ');
    // A corrected GSTIN adds one: two changed keys and a correction give "3 changed".
    const count = changed.length + Number(isCorrected);
    // A count of 0 and an empty list of books both leave a falsy part, which the filter below
    // drops, so no stray comma appears.
    const parts = [count && `${count} changed`, books && `the books for ${books} to set up`];
    return <SaveHint>{parts.filter(Boolean).join(', ')}</SaveHint>;
  }
}

/** A particular that can't be changed, since it identifies the books or follows from what does. */
function FixedField({ label, value }: { label: string; value: string }) {
  // The negative tabIndex takes the box out of the Tab order, though it can still be clicked to
  // select its text.
  return <TextField label={label} readOnly tabIndex={-1} data-nav-skip="" value={value} />;
}

interface WrongGstinProps {
  value: string;
  /**
   * True once the value differs from the stored GSTIN, whether or not the new one is plausible.
   */
  isCorrected: boolean;
  onText: (text: string) => void;
}

/**
 * The field for a GSTIN that was mistyped when the company signed up: every bill prints it, and none of the shop's
 * returns can begin with it.
 */
function WrongGstinField({ value, isCorrected, onText }: WrongGstinProps) {
  // The message has two stages. Until the value is changed, the fixed error about the stored GSTIN
  // stands; from the first change on, it gives way to whatever doubt the new text itself raises.
  // Input is trimmed and put in capitals on the way up, so that it can be compared with the stored
  // value.
  return (
    <Field
      label="GSTIN"
      name="gstin"
      error={
        isCorrected ? undefined : 'No taxpayer can have this GSTIN: correct it as your certificate has it.'
      }
    >
      <TextInput
        required
        maxLength={15}
        pattern={GSTIN_PATTERN.source}
        title="Enter the 15-character GSTIN"
        {...doubtProps(isCorrected ? gstinDoubt(value) : '')}
        value={value}
        onChange={({ target }) => onText(target.value.trim().toUpperCase())}
      />
    </Field>
  );
}

/**
 * The last paragraph appears only while books are still to be set up, as the tick boxes do.
 */
function Help({ settingUp }: { settingUp: boolean }) {
  return (
    <>
      <p>
        The shop's own details. Bills, notes, vouchers and report headings print them, so a change here shows
        on the next print of any document. Enter moves to the next field, the arrows move between fields, and
        F3 saves the changed ones.
      </p>
      <p>
        The company name and GSTIN identify these books and cannot be changed here; the state code and PAN
        follow the GSTIN. Only a GSTIN that no taxpayer can have is corrected here, for all years. Office
        phones print beside the mobile. The Udyam number is the MSME registration. The proprietor, parent's
        name, premises and place are the Form X particulars.
      </p>
      {settingUp && (
        <p>
          New books have no bill books yet. Tick what the shop sells (Enter moves through the boxes as through
          the fields, Space ticks one): saving sets up, for each, a sale, purchase and return book with its
          series and accounts, with the cash account, the GST accounts and rates, the note and voucher books
          and the common packings. Change them later in Bill Books & Series (8 C).
        </p>
      )}
    </>
  );
}
