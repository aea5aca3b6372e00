import type { Charge, ChargeFields } from '@zarvo/native-contract/books/charges/charges';

export const CHARGE_FIELDS = ['name', 'kind', 'gst_rate', 'hsn', 'posting_account'] as const;
type ChargeField = (typeof CHARGE_FIELDS)[number];

export const chargeIdentity = {
  rowKey: ({ id }: Charge) => id,
  isSame: (row: Charge, loaded: Charge) => CHARGE_FIELDS.every(field => row[field] === loaded[field]),
  /** A charge that somebody else has deleted stays in the save: the books then say that it is gone. */
  whenGone: (row: Charge) => row,
  titleOf: ({ name }: Charge) => name || 'new charge',
  refoundBy: ({ name, kind, gst_rate }: Charge) => [name, kind, gst_rate].join('\n'),
};

export function isChargeField(key: string): key is ChargeField {
  return CHARGE_FIELDS.some(field => field === key);
}

export function newCharge(id: string): Charge {
  return {
    id,
    name: '',
    kind: 'ADD',
    gst_rate: 0,
    hsn: '',
    posting_account: '',
    posting_account_name: '',
    lines: 0,
  };
}

export function chargeBody({ name, kind, gst_rate, hsn, posting_account }: Charge): ChargeFields {
  return { name, kind, gst_rate, hsn, posting_account };
}
