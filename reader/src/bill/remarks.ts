import { asLetters } from '../page/text-lines';

/** What is printed under or behind names, each after a word of its own. */
const LABELS = {
  batch: /\b(?:batch|batcl|lot|b ?n[o0])[a-z]*\b(?: ?no\b)?/g,
  made: /(?:\b|(?<=\d))m ?[filt] ?[gd](?:ate|dt|d)?\b/g,
  expiry: /(?:\b|(?<=\d))e[xs] ?p(?:iry)?(?: ?(?:date|dt)\b)?/g,
  hsn: /\b(?:hsn|sac)\b(?:[ /]*(?:sac|code)\b)*/g,
  gst: /\bgst\b/g,
  price: /\bm ?r ?p\b/g,
  // "Weed Free 50 KG" is a name.
  free: /\bfree\b(?: ?(?:qty|quantity|goods|nos))?(?= ?[:=-] ?\d)/g,
};
type RemarkKind = keyof typeof LABELS;

export type Remarks = Partial<Record<RemarkKind, string>>;

/** Takes remarks such as "Batch: KL104 Exp: 03/28" out of a text; `rest` is what stands before the first. */
export function takeRemarks(text: string): { rest: string; remarks: Remarks } {
  const letters = asLetters(text).toLowerCase().replaceAll('.', ' ');
  const found = (Object.keys(LABELS) as RemarkKind[])
    .flatMap(kind =>
      [...letters.matchAll(LABELS[kind])].map(match => ({ kind, at: match.index, length: match[0].length })),
    )
    .filter(({ at, length }) => /^[\s:.@-]*[\dA-Z]/i.test(text.slice(at + length)))
    .sort((a, b) => a.at - b.at);
  const remarks: Remarks = {};
  for (const [index, { kind, at, length }] of found.entries()) {
    const value = text.slice(at + length, found[index + 1]?.at);
    remarks[kind] ??= value.replace(/^[\s:.@-]+|[\s:.,()-]+$/g, '').replaceAll(' ', '');
  }
  return { rest: text.slice(0, found[0]?.at).replace(/[\s(,]+$/, ''), remarks };
}
