import { type BooksDatabase, value } from '@zarvo/service/database';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { correctedPan, gstinDoubt } from '@zarvo/values/gstin';
import { companyValue } from '../company-value';
import type { Change } from '../writing/change';
import type { ErrandContext } from '../writing/write-route';

// A GSTIN identifies the books, so only one that can't exist, and so was mistyped, may be corrected. The control
// service has it first: the other years take it from there.

type MakeChange = (change: Change) => void;

export async function correctGstin(
  { database, online }: Pick<ErrandContext, 'database' | 'online'>,
  gstin: string,
): Promise<MakeChange> {
  const before = companyValue(database, 'gstin');
  if (!gstinDoubt(before)) {
    throw new Refusal(409, `The GSTIN ${before} identifies these books and cannot be changed.`);
  }
  if (movesBills(database, before, gstin)) {
    const state = before.slice(0, 2);
    throw wrongField(
      'gstin',
      `The bills of these books were taxed in state ${state}: begin with these digits.`,
    );
  }
  await online.correctGstin(gstin);
  return change => replaceGstin(change, before, gstin);
}

/** Does nothing where the GSTIN can exist, as nearly everywhere. */
export async function followGstin({
  database,
  online,
}: Pick<ErrandContext, 'database' | 'online'>): Promise<MakeChange> {
  const before = companyValue(database, 'gstin');
  const gstin = gstinDoubt(before) ? await online.readGstin() : before;
  return change => {
    if (gstin !== before && !movesBills(change.database, before, gstin)) replaceGstin(change, before, gstin);
  };
}

/** Whether bills that were taxed in one state would be those of another one. */
function movesBills(database: BooksDatabase, before: string, gstin: string): boolean {
  return (
    before.slice(0, 2) !== gstin.slice(0, 2) &&
    value(database, 'SELECT 1 FROM invoice_master LIMIT 1') !== undefined
  );
}

function replaceGstin(change: Change, before: string, gstin: string): void {
  const own = { gstin, state_code: gstin.slice(0, 2) };
  for (const [key, text] of Object.entries(own)) change.put('company_info', key, { value: text });
  const pan = companyValue(change.database, 'pan');
  const corrected = correctedPan(pan, { before, now: gstin });
  if (corrected !== pan) change.put('company_info', 'pan', { value: corrected });
  const details = companyValue(change.database, 'self_details_id');
  if (details) change.update('invoice_party_details', details, own);
}
