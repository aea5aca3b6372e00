import { billColumns, defaultBillColumns } from '@zarvo/bill-model/bill-columns';
import { isChargeLine, isItemLine } from '@zarvo/bill-model/bill-line';
import { withSharedBatches } from '@zarvo/bill-model/shared-batches';
import { useCallback, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { focusBillCell } from '~/entry/grid-cells';
import { useStoredSet } from '~/kit/grid/stored-set';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { AlternativesDialog } from '~/stock/alternatives-dialog';
import { ActiveLineBar } from './active-line-bar';
import { DiscountsDialog } from './discounts-dialog';
import { BillGrid, useBillLayout } from './grid/bill-grid';
import { PastRatesDialog } from './past-rates-dialog';
import type { BillEntryState } from './use-bill';

interface OpenDialog {
  kind: 'discounts' | 'rates' | 'alternatives';
  line: string;
}

/** The grid of lines, and what can be asked about the line under the focus. */
export function EntryLines({ bill }: { bill: BillEntryState }) {
  const { grid, header, accountNames, godowns } = bill;
  const { sheet, docType, tax, lines, masters, submitting } = grid;
  const [shown, show] = useStoredSet(`zarvo-bill-columns-${docType}`, defaultBillColumns(docType));
  const hasGodowns = godowns !== undefined;
  const columns = useMemo(
    () => billColumns(docType, tax, shown, hasGodowns),
    [docType, tax, shown, hasGodowns],
  );
  const layout = useBillLayout(columns);
  const [activeId, setActiveId] = useState('');
  const [dialog, setDialog] = useState<OpenDialog | null>(null);

  const dated = useMemo(() => withSharedBatches(lines, docType), [lines, docType]);
  const active = lines.find(({ id }) => id === activeId);
  const activeMaster = active && masters.get(active.product_id);
  const lineOf = (kind: OpenDialog['kind']) =>
    dialog?.kind === kind ? lines.find(({ id }) => id === dialog.line) : undefined;
  const close = useCallback(() => setDialog(null), []);

  const idle = !submitting;
  const inLine = (kind: OpenDialog['kind'], label: string) => ({
    run: () => setDialog({ kind, line: activeId }),
    label,
    enabled: idle && active !== undefined && isItemLine(active),
    when: focusWhen.inLine,
  });
  useScreenKeys({
    new: {
      run: () => focusBillCell(lines.at(-1)?.id ?? '', 'item'),
      label: 'Blank line',
      enabled: idle,
      when: focusWhen.offBlankLine,
    },
    addCharge: {
      run: () => focusNewLine(sheet.addCharge, 'item'),
      label: 'Add charge',
      enabled: idle,
      when: focusWhen.anywhere,
    },
    details: inLine('discounts', 'Discounts'),
    priceHistory: inLine('rates', 'Past rates'),
    alternatives: inLine('alternatives', 'Alternatives'),
    anotherBatch: {
      run: () => focusNewLine(() => sheet.addBatch(activeId), 'units'),
      label: 'Another batch',
      enabled: idle && active !== undefined && isItemLine(active) && active.calculation_mode !== 'amount',
      when: focusWhen.inLine,
    },
  });

  const alternativesOf = lineOf('alternatives');
  const replaced = alternativesOf && masters.get(alternativesOf.product_id);
  return (
    <>
      <BillGrid
        bill={grid}
        dated={dated}
        columns={columns}
        layout={layout}
        shown={shown}
        onShownChange={show}
        onActiveLine={setActiveId}
        godowns={godowns}
      />
      <DiscountsDialog line={lineOf('discounts')} tax={tax} sheet={sheet} onClose={close} />
      <PastRatesDialog
        line={lineOf('rates')}
        docType={docType}
        hasGstin={tax.hasGstin}
        party={header.invoice.party}
        onClose={close}
      />
      <AlternativesDialog
        item={alternativesOf?.product_id ?? ''}
        name={replaced?.name ?? alternativesOf?.name ?? ''}
        technicalName={replaced?.technical_name ?? ''}
        chooseLabel="bill it instead"
        onClose={close}
        onChoose={({ id }) => {
          const item = masters.get(id);
          if (!alternativesOf || !item) return close();
          flushSync(() => {
            sheet.replaceItem(alternativesOf.id, item);
            close();
          });
          // The focus goes to the units: whoever types them once more must not type them onto the rate.
          focusBillCell(alternativesOf.id, 'units');
        }}
      />
      <ActiveLineBar
        line={active}
        dated={layout.scrolls ? dated.find(({ id }) => id === activeId) : undefined}
        master={activeMaster}
        postsTo={
          active && isChargeLine(active) ? accountNames.get(activeMaster?.posting_account ?? '') : undefined
        }
        docType={docType}
        typeMissing={grid.typeMissing}
        godowns={godowns}
        returnBooks={bill.returnBooks}
        returnedBy={docType === 'SR' ? header.invoice.party.name.trim() : ''}
        savedLines={bill.savedLines}
      />
    </>
  );
}

/** Adds a line and focuses it at once, since the next key is already meant for it. */
function focusNewLine(add: () => string | undefined, cell: string): void {
  const line = flushSync(add);
  if (line !== undefined) focusBillCell(line, cell);
}
