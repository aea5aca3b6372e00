/*
 * Writes to the trace what was taken from a read, how the supplier was looked up and what the
 * checks found. Each function makes a one-line heading and hands it with the details to
 * traceBillRead; none of them returns anything or changes the bill.
 */
import { gstinProblem, nearSuppliers, supplierByGstin } from '@zarvo/bill-model/bill-read/header';
import type { BillReadCheck } from '@zarvo/bill-model/bill-read/read-checks';
import type { BillTotals } from '@zarvo/bill-model/bill-totals';
import type { PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import { traceBillRead } from '~/runtime/photo-bill/trace';
import type { PartyOption } from '../bill-party';

export function traceLinesTaken({ read, lines, charges }: PhotoBillState): void {
  if (!read) return;
  const { checks, submissions, notes } = read.result;
  // Counts the lines that have a bill line at this moment. The heading's "without asking" holds
  // only if this runs before the user has chosen any item.
  const taken = lines.filter(({ line }) => line).length;
  traceBillRead(
    `bill read: ${taken} of ${lines.length} line(s) taken without asking, ${charges.length} charge(s)`,
    { checks, submissions, notes },
    lines.map(({ id, read: { description, confidence, units, rate, note }, line }) => {
      // Units and rate are those of the read, not of the bill line, so later corrections don't
      // show here.
      return {
        line: id,
        printed: description,
        item: line?.name ?? '— (asks)',
        confidence,
        units,
        rate,
        note,
      };
    }),
  );
}

export function traceSupplier(gstin: string, parties: readonly PartyOption[]): void {
  const found = supplierByGstin(parties, gstin);
  // Near accounts are looked for only when no account has the GSTIN itself.
  const near = found
    ? []
    : nearSuppliers(parties, gstin).map(({ label, address }) => ({ label, gstin: address?.gstin }));
  traceBillRead(
    found ? `supplier found by GSTIN ${gstin}: ${found.label}` : `no account has GSTIN ${gstin}`,
    { gstin, problem: gstinProblem(gstin) || null, accounts: parties.length, near },
  );
}

export function traceChecks(checks: readonly BillReadCheck[], totals: BillTotals): void {
  // Level 'stop' is the one by which useFinishBill refuses a save.
  const stops = checks.filter(({ level }) => level === 'stop').length;
  traceBillRead(`checks: ${checks.length} (${stops} stop the save)`, totals, checks);
}
