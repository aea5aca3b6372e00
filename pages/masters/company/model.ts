import {
  COMPANY_PARTICULARS,
  type CompanyParticular,
} from '@zarvo/native-contract/books/company/company-particulars';
import { validateAddressField } from '@zarvo/values/company-address';
import { capitalised } from '@zarvo/values/format';
import { licenceFieldLabel, licenceFieldLabels } from '@zarvo/values/licences';
import type { ComponentProps } from 'react';

type Particulars = ReadonlyMap<string, string>;

export interface ParticularField
  extends Pick<ComponentProps<'input'>, 'inputMode' | 'type' | 'maxLength' | 'placeholder'> {
  readonly key: CompanyParticular;
  readonly label: string;
  readonly capitals?: boolean;
  /** Blanks and all else are left out as they are typed. */
  readonly digits?: boolean;
  /** The particular that shares the field's line. */
  readonly beside?: ParticularField;
}

const PHONE = { type: 'tel', maxLength: 16 } as const;

/** The field for the state's code, which only a company without a GSTIN gives itself. */
export const STATE_CODE_FIELD: ParticularField = {
  key: 'state_code',
  label: 'State code',
  inputMode: 'numeric',
  maxLength: 2,
  placeholder: 'The two-digit GST state code',
};

export const ADDRESS_FIELDS: readonly ParticularField[] = [
  { key: 'address_1', label: 'Address' },
  { key: 'address_2', label: 'Address 2' },
  {
    key: 'place',
    label: 'City',
    beside: { key: 'pincode', label: 'Pincode', inputMode: 'numeric', maxLength: 6 },
  },
  { key: 'address_3', label: 'District' },
  { key: 'state', label: 'State' },
];

export const TAX_FIELDS: readonly ParticularField[] = [
  { key: 'mobile', label: 'Mobile', inputMode: 'numeric', digits: true, ...PHONE },
  { key: 'office_phone', label: 'Office phone', ...PHONE },
  { key: 'other_phone', label: 'Office phone 2', ...PHONE },
  { key: 'email', label: 'E-mail', inputMode: 'email' },
  { key: 'pan', label: 'PAN', maxLength: 10, capitals: true },
  { key: 'udyam_registration_number', label: 'Udyam No.', maxLength: 19, capitals: true },
];

export const OTHER_SECTIONS: readonly { title: string; fields: readonly ParticularField[] }[] = [
  {
    title: 'Licences',
    fields: COMPANY_PARTICULARS.filter(key => key in licenceFieldLabels).map(key => ({
      key,
      label: licenceFieldLabel(key),
    })),
  },
  {
    title: 'Bank',
    fields: [
      { key: 'bank_name', label: 'Bank' },
      { key: 'bank_branch', label: 'Branch' },
      { key: 'bank_account_number', label: 'A/c No.', inputMode: 'numeric', maxLength: 18 },
      { key: 'bank_ifsc', label: 'IFSC', maxLength: 11, capitals: true },
    ],
  },
  {
    title: 'Form X',
    fields: [
      { key: 'owner', label: 'Proprietor' },
      { key: 'father', label: 'S/o, D/o' },
      { key: 'form_x_address', label: 'Premises' },
      { key: 'form_x_place', label: 'Place (forms)' },
    ],
  },
];

/** The particulars that were changed; blanks at the ends change nothing. */
export function changedParticulars(typed: Particulars, saved: Particulars): CompanyParticular[] {
  return COMPANY_PARTICULARS.filter(key => {
    const text = typed.get(key);
    return text !== undefined && text.trim() !== (saved.get(key) ?? '').trim();
  });
}

/** What is wrong with the changed particulars; those that were saved so are left alone. */
export function particularProblems(
  typed: Particulars,
  changed: readonly CompanyParticular[],
  gstin: string,
): ReadonlyMap<string, string> {
  const checked = changed.map(key => [key, validateAddressField(key, typed.get(key) ?? '', gstin)] as const);
  return new Map(checked.filter(([, problem]) => problem));
}

/** A text in small letters with its first one large: PESTICIDES becomes Pesticides. */
export function sentenceCase(text: string): string {
  return capitalised(text.trim().toLowerCase());
}
