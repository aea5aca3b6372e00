/*
 * Writes the help text of the four party and product reports. Two tables hold the sentences that
 * differ by kind, and the rest is shared or turns on the report's side.
 */
import { type PartyProductKind, partyProductKinds } from './choices';

/**
 * The record type asks for a text for each kind, so a new kind won't compile without one.
 */
const ABOUT: Readonly<Record<PartyProductKind, string>> = {
  'customer-products':
    'What one customer bought in the period: every bill line, one line for each product, or litres and kilograms by product group.',
  'supplier-products':
    'What one supplier supplied in the period: every bill line, or one line for each product.',
  'product-customers':
    'Who bought one product in the period: one line for each customer, or every bill line. Returns are left out.',
  'product-suppliers':
    'Who supplied one product in the period: one line for each supplier, or every bill line. Returns are left out.',
};

/**
 * Says which amounts a kind shows. It has to change together with the amounts that the lines are
 * built from.
 */
const VALUES: Readonly<Record<PartyProductKind, string>> = {
  'customer-products': 'Values are with GST after discounts.',
  'supplier-products':
    "In Detailed, values hold the goods' share of the bill's charges: what they cost. Summary shows the amounts on the bills.",
  'product-customers': 'Values are with GST after discounts.',
  'product-suppliers': "Values hold the goods' share of the bill's charges: what they cost.",
};

/**
 * What it says of Enter must agree with `open` in the links: a line leads to its bill, a sum to
 * what it sums up.
 */
export function PartyProductHelp({ kind }: { kind: PartyProductKind }) {
  const ofParty = partyProductKinds[kind].side === 'party';
  return (
    <>
      <p>{ABOUT[kind]}</p>
      <p>
        {VALUES[kind]} Delivered goods that wait for their bill are among the others, unless you tick Billed
        goods only.
      </p>
      <p>
        Click a column title to sort by it, and again to reverse. Enter on a line opens its bill, and on a sum{' '}
        {ofParty ? 'its lines' : "the party's products"}
        {ofParty && '; F5 shows who else had the product'}. F2 marks lines; F10 then prints only the marked
        ones.
      </p>
    </>
  );
}
