import { useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useDraftSession } from '~/entry/use-draft-keeping';
import { useFirstStepState } from '~/frame/first-steps';
import { followWorkingDate } from '~/runtime/bill-dates';
import { useWorkingDateChange } from '~/runtime/working-date';
import type { BillGiven } from './bill';
import { isBillDraftValue, newBill, savedBill } from './bill-draft-value';
import { type BillFacts, BillSheet } from './bill-sheet';
import { withMasters } from './line-list';
import { unitsOfSaved } from './use-bill-items';

/** The sheet that the bill is written on: from its draft, from the saved bill, or blank. */
export function useBillSheet({ direction, saved, context }: BillGiven) {
  const inward = direction === 'inward';
  const keeper = useDraftSession('bill', context, saved);
  const isFirstBill = useFirstStepState() === 'bill' && !saved;
  const [restored] = useState(() => (isBillDraftValue(keeper.restored) ? keeper.restored : undefined));
  const [sheet] = useState(() => {
    const start = restored ?? (saved ? savedBill(saved) : newBill(inward || isFirstBill));
    return new BillSheet(start, unitsOfSaved(saved, inward), keeper.touch);
  });
  const bill = useSyncExternalStore(sheet.subscribe, sheet.bill);
  const batchCopies = useSyncExternalStore(sheet.subscribe, sheet.batchCopies);

  useWorkingDateChange(
    (before, now) =>
      sheet.fill(old => ({ ...old, invoice: followWorkingDate(old.invoice, before, now, inward) })),
    !saved,
  );
  return { keeper, sheet, bill, batchCopies, restored, isFirstBill };
}

/**
 * Gives the lines the batches that their items have by now: others buy and sell meanwhile. On a purchase this happens
 * once, for lines that were written earlier.
 */
export function useKnownMasters(
  sheet: BillSheet,
  { masters, gstRates, godowns }: Pick<BillFacts, 'masters' | 'gstRates' | 'godowns'>,
  isEarlier: boolean,
): void {
  const lacksMasters = useRef(isEarlier);
  useLayoutEffect(() => sheet.know({ masters, gstRates, godowns }), [sheet, masters, gstRates, godowns]);
  useEffect(() => {
    if (!masters.size || (sheet.facts().docType === 'PIN' && !lacksMasters.current)) return;
    lacksMasters.current = false;
    sheet.fill(old => {
      const lines = withMasters(old.lines, masters);
      return lines === old.lines ? old : { ...old, lines };
    });
  }, [sheet, masters]);
}
