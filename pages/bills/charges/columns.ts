import { CHARGE_TYPE_LABELS } from '@zarvo/bill-model/document-types';
import { CHARGE_KINDS, type Charge } from '@zarvo/native-contract/books/charges/charges';
import { unknownRateProblem } from '@zarvo/values/gst-rates';
import { isHsnCode } from '@zarvo/values/hsn';
import type { EditGridColumn, EditOption, EditRefusal } from '~/kit/edit-grid/column';
import { blankZero, formatCount } from '~/kit/figures/formats';
import styles from './screen.module.css';

/** An account that a charge may post to. */
interface PostingAccount extends EditOption {
  /** The account is a party's. Charges don't belong there: only one that posts to it already may keep it. */
  isParty: boolean;
}

const KINDS = CHARGE_KINDS.map(value => ({ value, label: CHARGE_TYPE_LABELS[value] }));
const CHOOSE: EditOption = { value: '', label: 'Choose the account…' };
/** The names of account types that may be parties, beside the usual ones: a shop can name types itself. */
const PARTY_TYPES = /customer|supplier|farmer|debtor|creditor|broker|dealer|party/i;
const lineCount = blankZero(formatCount);

export function isPartyType(name: string): boolean {
  return PARTY_TYPES.test(name);
}

/** The columns for charges; `accounts` come by name, and `rates` are empty as long as they aren't known. */
export function chargeColumns(
  accounts: readonly PostingAccount[],
  rates: readonly number[],
): EditGridColumn<Charge>[] {
  const names = new Map(accounts.map(({ value, label }) => [value, label]));
  return [
    {
      key: 'name',
      title: 'Charge',
      width: 'minmax(12rem, 1fr)',
      edit: 'text',
      maxLength: 60,
      value: ({ name }) => name,
      set: (row, text) => (text.trim() ? { ...row, name: text.trim() } : { error: 'Enter the charge name.' }),
    },
    {
      key: 'kind',
      title: 'Kind',
      width: '8rem',
      edit: 'select',
      value: ({ kind }) => kind,
      options: () => KINDS,
      set: (row, text) => {
        const kind = CHARGE_KINDS.find(code => code === text) ?? row.kind;
        return { ...row, kind, gst_rate: kind === 'ADDG' ? row.gst_rate : 0 };
      },
    },
    {
      key: 'gst_rate',
      title: 'GST %',
      width: '5rem',
      numeric: true,
      edit: 'number',
      editable: ({ kind }) => kind === 'ADDG',
      value: ({ gst_rate }) => (gst_rate ? String(gst_rate) : ''),
      set: (row, text) => withRate(row, text, rates),
    },
    {
      key: 'hsn',
      title: 'HSN / SAC',
      width: '7rem',
      edit: 'text',
      maxLength: 8,
      value: ({ hsn }) => hsn,
      set: (row, text) => {
        const hsn = text.trim();
        const fits = hsn === '' || isHsnCode(hsn);
        return fits ? { ...row, hsn } : { error: 'An HSN or SAC code is 4, 6 or 8 digits.' };
      },
    },
    {
      key: 'posting_account',
      title: 'Posts to account',
      width: 'minmax(13rem, 1fr)',
      edit: 'select',
      value: ({ posting_account }) => posting_account,
      options: row => [
        CHOOSE,
        ...accounts.filter(({ value, isParty }) => !isParty || value === row.posting_account),
      ],
      set: (row, posting_account) => ({ ...row, posting_account }),
      display: ({ posting_account, posting_account_name }) =>
        posting_account ? (names.get(posting_account) ?? posting_account_name) : 'Choose the account',
      cellClass: ({ posting_account }) => (posting_account ? undefined : styles.missing),
    },
    {
      key: 'lines',
      title: 'Bill lines',
      width: '6rem',
      numeric: true,
      value: ({ lines }) => lineCount(lines),
    },
  ];
}

function withRate(row: Charge, text: string, rates: readonly number[]): Charge | EditRefusal {
  const gst_rate = Number(text.replaceAll(',', '').trim());
  if (!(gst_rate > 0 && gst_rate <= 100)) return { error: 'Enter the GST rate, for example 18.' };
  const isKnown = gst_rate === row.gst_rate || !rates.length || rates.includes(gst_rate);
  return isKnown ? { ...row, gst_rate } : { error: unknownRateProblem(gst_rate) };
}
