import { asLetters } from '../page/text-lines';

/**
 * `gst` is the whole tax under one name. `credit` and `debt` are what the shop has paid already, or owes besides: a
 * credit note, an advance, an old balance. `other` is an amount with words that say nothing known, such as a charge of
 * the trade; `unnamed` stands alone, since the total of a narrow column slips under its words.
 */
export type SumKind =
  | 'unnamed'
  | 'taxable'
  | 'cgst'
  | 'sgst'
  | 'igst'
  | 'gst'
  | 'round off'
  | 'net'
  | 'add'
  | 'less'
  | 'credit'
  | 'debt'
  | 'other';

/** The first that fits counts. */
const KINDS: [SumKind | null, RegExp][] = [
  ['credit', /\bcr(edit)?\W*note|\bc\.?n\b|^(?!.*(freight|balance)).*(advance|received|\bpaid\b)/],
  ['debt', /\b(prev(ious)?|old|opening|last)\W*(bal|due|outstanding)/],
  [null, /paid|received|balance|previous|outstanding|advance|saving|you save|due\b|credit limit/],
  // From one page to the next.
  [null, /carried|brought|\b[cb] ?\/ ?f\b/],
  ['round off', /round|\brnd|r\/? ?off|\br\/ ?of\b|\br ?\/ ?o\b/],
  ['igst', /igst|integrated/],
  ['cgst', /cgst|central/],
  ['sgst', /sgst|utgst|state/],
  ['gst', /^\W*(add|total|output)?\W*(gst|tax)\W*(amount|amt|total)?[\W\d]*$/],
  ['taxable', /tax\W?a?ble|assess|before ?tax|sub ?-?total|gross|basic|value ?of ?goods|goods ?value/],
  [
    'net',
    /grand|\bg\W*total|total\W*incl|\bnet\b|net ?(am|total|pay)|payable|to ?pay\b|after ?tax|inv(oice)?\W*(total|value|am)|bill ?(total|value|am)|^\W*(total|amount|rs)\W*(amount|amt|value|credit|rs|inr)?\W*$/,
  ],
  ['less', /less|disc|rebate|scheme/],
  [
    'add',
    /freight|transport|carriage|cartage|loading|hamali|coolie|labou?r|packing|forward|insur|courier|post|deliver|handling|tcs|cess|charge|lorry|auto|\bfees?\b|bardan/,
  ],
];

export function kindNamed(label: string): SumKind | null | undefined {
  const letters = asLetters(label).toLowerCase();
  // Blanks and points come and go: "Gran d Total", "C.GST".
  const named =
    KINDS.find(([, pattern]) => pattern.test(letters)) ??
    KINDS.find(([, pattern]) => pattern.test(letters.replace(/[ .]/g, '')));
  return named?.[0];
}
