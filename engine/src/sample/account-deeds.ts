/*
 * Random operations on accounts and cheques for sample books, all with the signature of Deed so
 * that they can be run by name. A deed that needs an existing row looks up what the books hold
 * now, lets random pick from it and hands the choice to the real operation of the same name. Where
 * nothing fits, as with no pending cheque, the books stay as they are.
 */
import { values } from '@zarvo/service/database';
import { mergeAccounts } from '../accounts/merge-accounts';
import { clearCheque, issueCheque, reopenCheque } from '../issued-cheques/change-cheque';
import { issuedCheques } from '../issued-cheques/list-cheques';
import type { Change } from '../writing/change';
import type { Masters } from './masters';
import type { Random } from './random';

export type Deed = (change: Change, masters: Masters, random: Random, date: string) => void;

/** What the office does to accounts and cheques. */
export const ACCOUNT_DEEDS = {
  mergeAccounts(change, _masters, random) {
    const accounts = values<string>(change.database, 'SELECT id FROM accounts_master ORDER BY id');
    const remove = random.pick(accounts);
    // Only accounts of the same type qualify. An account without a type finds none, since NULL
    // equals nothing in SQL.
    const alike = values<string>(
      change.database,
      `SELECT id FROM accounts_master WHERE id <> @remove
         AND account_type = (SELECT account_type FROM accounts_master WHERE id = @remove) ORDER BY id`,
      { remove },
    );
    // The bare name means the imported function here, not this method, as a method shorthand makes
    // no binding of its own.
    if (alike.length) mergeAccounts(change, { remove, keep: random.pick(alike) });
  },
  issueCheque(change, masters, random, date) {
    issueCheque(change, {
      bank_account: masters.bank,
      payee_account: random.pick(masters.suppliers).account,
      cheque_number: String(random.between(1, 9999)),
      amount: random.between(1, 9_000),
      issued_date: date,
      cheque_date: date,
      narration: '',
    });
  },
  clearCheque(change, masters, random, cleared_date) {
    const pending = issuedCheques(change.database, { status: 'pending' });
    if (!pending.length) return;
    const { series: document_series } = masters.voucherBook('BP');
    clearCheque(change, random.pick(pending).id, { cleared_date, post_payment: true, document_series });
  },
  reopenCheque(change, _masters, random) {
    const cleared = issuedCheques(change.database, { status: 'cleared' });
    if (cleared.length) reopenCheque(change, random.pick(cleared).id);
  },
} satisfies Record<string, Deed>;
