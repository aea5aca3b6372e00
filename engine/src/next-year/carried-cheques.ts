/*
 * Brings cheques that are neither cleared nor cancelled in the old year into the new one, and
 * keeps them in step later. `closed` reads what the old year has pending, `opened` what the new
 * year holds of the old year's cheques, and `carry` inserts, updates or deletes by the difference.
 * Once the new year has cleared or cancelled a cheque itself, its row is left alone.
 */
import { row, rows, value, values } from '@zarvo/service/database';
import { CARRIED_CHEQUE, chequePayment } from '../issued-cheques/cheque-payment';
import type { Row } from '../writing/change';
import { accountOfNewYear } from './carried-accounts';
import { type CarryingOver, carriedKind, changedFields } from './carried-kind';

interface Cheque extends Row {
  id: string;
  bank_account: string;
  payee_account: string;
  cheque_number: string;
  cleared_date: string;
  cancelled_date: string;
  payment_voucher: string | null;
}

/** A cheque as it comes over into the new year. */
interface ClosedCheque extends Cheque {
  /** The payment that its year has for it, though the bank hasn't cleared it: a `ChequePayment` as JSON. */
  paid?: string;
}

const ALL = 'SELECT * FROM issued_cheques ORDER BY issued_date, id';

/** Cheques that the bank hasn't paid yet: what it has paid in the old year must not be paid by the new one's list again. */
export const carriedCheques = carriedKind<ClosedCheque>({
  name: CARRIED_CHEQUE,
  closed: ({ database }) =>
    byId(
      rows<Cheque>(database, ALL)
        .filter(isPending)
        .map(cheque => {
          const paid = chequePayment(database, cheque);
          return paid ? { ...cheque, paid: JSON.stringify(paid) } : cheque;
        }),
    ),
  opened(database, old) {
    // Cheques issued in the new year have ids that the old one lacks. Counted as carried, they
    // could be deleted as if the old year had dropped them.
    const known = new Set(values<string>(old, 'SELECT id FROM issued_cheques'));
    return byId(rows<Cheque>(database, ALL).filter(({ id }) => known.has(id)));
  },
  carry(carried, context) {
    const { change, old, notices } = context;
    for (const cheque of carried) {
      if (!cheque.isChanged) continue;
      const { record, before, now } = cheque;
      const own = row<Cheque>(change.database, 'SELECT * FROM issued_cheques WHERE id = ?', record);
      // With a `before` but no row, the cheque came over once and was removed here, so it is not
      // inserted again.
      if (now && !own && !before) change.insert('issued_cheques', inNewYear(now, context));
      if (!own) continue;
      if (!isPending(own)) {
        const paid = 'SELECT payment_voucher FROM issued_cheques WHERE id = ?';
        // A notice needs a payment voucher in both years; a cheque that the old year merely
        // cancelled has none there and passes silently.
        if (now || !own.payment_voucher || !value(old, paid, record)) continue;
        notices.add(
          `Cheque ${own.cheque_number} was cleared in both years, and its payment counts twice: reopen it in one of them.`,
        );
      } else if (now) change.update('issued_cheques', record, changedFields(before, inNewYear(now, context)));
      else change.delete('issued_cheques', record);
    }
  },
});

function byId(cheques: readonly ClosedCheque[]): ReadonlyMap<string, ClosedCheque> {
  return new Map(cheques.map(cheque => [cheque.id, cheque]));
}

function isPending({ cleared_date, cancelled_date }: Cheque): boolean {
  // An unset date is an empty text here, not null.
  return cleared_date === '' && cancelled_date === '';
}

/**
 * Drops `paid`, which belongs to the comparison and not to the table, and turns both accounts into
 * those of the new year.
 */
function inNewYear({ paid: _, ...cheque }: ClosedCheque, { change, old, notices }: CarryingOver): Cheque {
  const accountOf = (id: string) => accountOfNewYear(change, old, id, notices);
  return {
    ...cheque,
    bank_account: accountOf(cheque.bank_account),
    payee_account: accountOf(cheque.payee_account),
  };
}
