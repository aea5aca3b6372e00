/*
 * Gathers what is unfit in an e-invoice or e-way bill and refuses it with all the problems at
 * once, so that the user can correct them in one go. The small checks give either a field with its
 * sentence or false; refuse drops the false ones and throws only if something is left. A fit
 * document passes without a result.
 */
import { PINCODE_PATTERN } from '@zarvo/bill-model/irp';
import { Refusal } from '@zarvo/service/refusal';
import { isPortalNumber } from '@zarvo/values/document-number';
import { isHsnCode } from '@zarvo/values/hsn';
import type { EinvoiceDocument, PortalParty } from './einvoice-document';
import type { EwayBillDocument } from './eway-bill-document';

// What the portal would refuse for certain is refused here, in its own names of the fields.

type Problem = readonly [field: string, sentence: string];

const MOST_LINES = 1000;
const SHORTEST_TEXT = 3;
const IN_COMPANY = 'in Company Details (8 A)';

/**
 * Whether the party has an account changes no check on the buyer, only where the user is told to
 * correct him.
 */
export function refuseUnfitEinvoice(document: EinvoiceDocument, hasAccount: boolean): void {
  const { DocDtls, SellerDtls, BuyerDtls, ShipDtls, ItemList, ValDtls } = document;
  // The place of supply decides, not the buyer's own state. With the seller in '37' and Pos '36'
  // the bill is interstate, so CGST above zero is a problem; with '37' in both, IGST is. Without a
  // Pos the comparison is skipped below.
  const isInterstate = SellerDtls.Stcd !== BuyerDtls.Pos;
  // A line below zero belongs on the opposite note: from a credit note it goes to a debit note,
  // from any other document to a credit note.
  const belowZero = `The portal takes no line below zero. Put it on a ${DocDtls.Typ === 'CRN' ? 'debit' : 'credit'} note.`;
  const problems: (Problem | false)[] = [
    numberProblem('DocDtls.No', DocDtls.No),
    ...partyProblems('SellerDtls', SellerDtls, IN_COMPANY),
    ...partyProblems('BuyerDtls', BuyerDtls, hasAccount ? 'on the party' : 'on the bill'),
    ...(ShipDtls ? partyProblems('ShipDtls', ShipDtls, 'on the party that gets the goods') : []),
    Boolean(BuyerDtls.Pos) &&
      (isInterstate ? ValDtls.CgstVal > 0 : ValDtls.IgstVal > 0) && [
        'BuyerDtls.Pos',
        `The bill has ${isInterstate ? 'CGST and SGST, but the party is in another state' : 'IGST, but the party is in your own state'}. Correct the party's state and save the bill again.`,
      ],
    ItemList.length === 0 && ['ItemList', 'The document has no line with an HSN code and a rate of GST.'],
    ValDtls.TotInvVal < 0 && ['ValDtls.TotInvVal', 'The portal takes no total below zero.'],
    ItemList.length > MOST_LINES && ['ItemList', `The portal takes at most ${MOST_LINES} lines.`],
    ...ItemList.flatMap(({ SlNo, PrdDesc, HsnCd, AssAmt }) => [
      codeProblem(`ItemList.${SlNo}.HsnCd`, HsnCd, PrdDesc),
      isShort(PrdDesc) && ([`ItemList.${SlNo}.PrdDesc`, 'The name needs at least 3 characters.'] as const),
      AssAmt < 0 && ([`ItemList.${SlNo}.AssAmt`, belowZero] as const),
    ]),
  ];
  refuse(problems);
}

export function refuseUnfitEwayBill(document: EwayBillDocument): void {
  const { docNo, fromPincode, fromPlace, toPincode, toPlace, transDistance, itemList } = document;
  // Equal pincodes need a typed distance. From 522201 to 522201, 30 passes and 0 is refused; the
  // negated range also catches a distance that is missing or not a number.
  const isNear = fromPincode === toPincode && !(transDistance >= 1 && transDistance <= 100);
  refuse([
    numberProblem('docNo', docNo),
    pincodeProblem('fromPincode', fromPincode, IN_COMPANY),
    isShort(fromPlace) && ['fromPlace', `Type the place ${IN_COMPANY}.`],
    pincodeProblem('toPincode', toPincode, 'on the party'),
    isShort(toPlace) && ['toPlace', 'Type the place on the party.'],
    isNear && ['transDistance', 'Both places have the same pincode: enter the distance, 1 to 100 km.'],
    ...itemList.map(({ hsnCode, productName }, index) =>
      codeProblem(`itemList.${index + 1}.hsnCode`, hsnCode, productName),
    ),
  ]);
}

function refuse(found: readonly (Problem | false)[]): void {
  const problems = found.filter(problem => problem !== false);
  if (!problems.length) return;
  // Each field has room for one sentence, so a later problem under the same name would replace an
  // earlier one.
  const data = Object.fromEntries(problems.map(([field, message]) => [field, { message }]));
  throw new Refusal(400, 'The portal would refuse this document.', undefined, data);
}

function partyProblems(name: string, party: PortalParty, where: string): (Problem | false)[] {
  const { Gstin, LglNm, Loc, Pin, Stcd } = party;
  // A GSTIN begins with the code of its state, so one that starts with '37' doesn't fit Stcd '36'.
  // If either is missing, this check says nothing. The party that gets the goods is exempt below.
  const isForeign = Boolean(Stcd && Gstin) && !Gstin.startsWith(Stcd);
  return [
    isShort(LglNm) && [`${name}.LglNm`, `Type a name of at least 3 characters ${where}.`],
    isShort(Loc) && [`${name}.Loc`, `Type the place ${where}.`],
    pincodeProblem(`${name}.Pin`, Pin, where),
    !Stcd && [`${name}.Stcd`, `Set the state ${where}.`],
    isForeign && name !== 'ShipDtls' && [`${name}.Stcd`, 'The GSTIN is that of another state.'],
  ];
}

function pincodeProblem(field: string, pincode: number | undefined, where: string): Problem | false {
  // A missing pincode becomes the text 'undefined' here, which fails the pattern like any wrong
  // one.
  return !PINCODE_PATTERN.test(String(pincode)) && [field, `Type the pincode, six digits, ${where}.`];
}

function numberProblem(field: string, number: string): Problem | false {
  // Both tests must pass: 'S/1' does, while '0012' fails at its first character.
  if (isPortalNumber(number) && /^[A-Z1-9]/.test(number)) return false;
  return [
    field,
    `${number} may hold only letters, digits, / and -, at most 16, and must not begin with 0, / or -.`,
  ];
}

function codeProblem(field: string, code: string, name: string): Problem | false {
  return !isHsnCode(code) && [field, `Type an HSN code of 4, 6 or 8 digits for ${name}.`];
}

/** A field without a value is left out. */
function isShort(text: string | undefined): boolean {
  // A missing text counts as length 0, so it is refused like an empty one; 'AB' is still too
  // short.
  return (text ?? '').length < SHORTEST_TEXT;
}
