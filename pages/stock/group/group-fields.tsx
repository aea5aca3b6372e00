import type { TechnicalName } from '@zarvo/native-contract/books/item-names/item-names';
import { joinActives, parseActives } from '@zarvo/values/actives';
import { normalizeStockName } from '@zarvo/values/item-name';
import type { Ref } from 'react';
import { optionsOf } from '~/kit/choose/options-of';
import { Field } from '~/kit/fields/field';
import { FieldErrorsContext } from '~/kit/fields/field-control';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { FieldColumns, FieldSection } from '~/kit/form/entry-form';
import { formKeyDownWithLast } from '~/kit/keyboard/enter-navigation';
import { CompanyLookup, TechnicalNameLookup } from './item-name-lookups';
import {
  type CategoryChoice,
  type GroupField,
  type GroupFormProblem,
  type GroupFormValues,
  LONGEST_GROUP_NAME,
} from './model';
import { RegistrationDateField } from './registration-date-field';
import styles from './screen.module.css';

interface GroupFieldsProps {
  values: GroupFormValues;
  onChange: (changes: Partial<GroupFormValues>) => void;
  nameLabel: string;
  /** The name has the focus when the screen opens. */
  begins: boolean;
  /** Where Enter leads from the last field. */
  onEnd: () => HTMLElement | null;
  formRef: Ref<HTMLFormElement>;
  problems: readonly GroupFormProblem[];
  readOnly: boolean;
  needsCategory: boolean;
  categories: CategoryChoice;
  rates: readonly number[];
  technicalNames: readonly TechnicalName[];
}

/** What the packings of a group share. */
export function GroupFields(props: GroupFieldsProps) {
  const { values, onChange, nameLabel, begins, categories, rates, technicalNames } = props;
  const errors = props.problems.flatMap(({ field, message }) => (field ? [[field, message]] : []));
  const text = (name: GroupField, maxLength = 100) => ({
    name,
    maxLength,
    value: values[name],
    onChange: ({ target }: { target: { value: string } }) => onChange({ [name]: target.value }),
  });
  return (
    <FieldErrorsContext value={Object.fromEntries(errors)}>
      <form
        ref={props.formRef}
        data-filled-in=""
        aria-label="Group"
        autoComplete="off"
        className={styles.form}
        onKeyDown={formKeyDownWithLast(props.onEnd)}
        onSubmit={event => event.preventDefault()}
      >
        <fieldset disabled={props.readOnly}>
          <FieldColumns>
            <FieldSection title="Group">
              <TextField
                label={nameLabel}
                data-autofocus={begins ? '' : undefined}
                {...text('name', LONGEST_GROUP_NAME)}
                onChange={({ target }) => onChange({ name: target.value.toUpperCase() })}
              />
              <TextField label="Code" {...text('sku', 20)} />
              <Field label="Company" name="company_name">
                <CompanyLookup
                  value={values.company_name}
                  onValueChange={company_name => onChange({ company_name })}
                />
              </Field>
              <Field label="Technical name" name="technical_name">
                <TechnicalNameLookup
                  value={values.technical_name}
                  onValueChange={technical_name => onChange({ technical_name })}
                />
              </Field>
              <ActiveIngredients technicalName={values.technical_name} technicalNames={technicalNames} />
              <SelectField
                label="Category"
                name="category"
                required={props.needsCategory}
                options={categoryOptions(categories, values.category)}
                value={values.category}
                onValueChange={category => onChange({ category })}
              />
            </FieldSection>
            <FieldSection title="Tax and registration">
              <SelectField
                label="GST %"
                name="gst_rate"
                required
                options={rateOptions(rates, values.gst_rate)}
                value={values.gst_rate}
                onValueChange={gst_rate => onChange({ gst_rate })}
              />
              <TextField label="HSN" inputMode="numeric" {...text('hsn', 8)} />
              <TextField label="CIB reg. no." {...text('cib_registration_number')} />
              <RegistrationDateField
                name="cib_registration_date"
                value={values.cib_registration_date}
                onValueChange={cib_registration_date => onChange({ cib_registration_date })}
              />
              <TextField label="Manufacturer" {...text('manufacturer_name')} />
              <TextField label="Mnf. code" {...text('manufacturer_short_name', 30)} />
            </FieldSection>
          </FieldColumns>
        </fieldset>
      </form>
    </FieldErrorsContext>
  );
}

interface ActiveIngredientsProps {
  technicalName: string;
  technicalNames: readonly TechnicalName[];
}

function ActiveIngredients({ technicalName, technicalNames }: ActiveIngredientsProps) {
  const name = normalizeStockName(technicalName);
  const listed = technicalNames.find(entry => entry.name === name);
  const ingredients = listed?.ingredients ?? parseActives(name);
  return (
    <div data-field="" className={styles.ingredients}>
      <span>Active ingredients</span>
      <div>
        <output>{joinActives(ingredients) || '—'}</output>
        {name && !listed && <small>From the technical name; kept with it in Technical Names (3 T)</small>}
      </div>
    </div>
  );
}

function categoryOptions({ sold, unsold }: CategoryChoice, saved: string) {
  const listed = [
    ...optionsOf(sold),
    ...optionsOf(unsold).map(option => ({ ...option, group: 'No bill book sells these yet (8 C)' })),
  ];
  const isListed = !saved || listed.some(({ value }) => value === saved);
  return [
    { value: '', label: '—' },
    ...(isListed ? [] : [{ value: saved, label: 'Saved category' }]),
    ...listed,
  ];
}

function rateOptions(rates: readonly number[], saved: string) {
  const all = new Set(saved ? [...rates, Number(saved)] : rates);
  const rising = [...all].sort((a, b) => a - b);
  return [{ value: '', label: '—' }, ...rising.map(rate => ({ value: String(rate), label: `${rate}%` }))];
}
