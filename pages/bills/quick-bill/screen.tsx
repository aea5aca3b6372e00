import { Link } from '@tanstack/react-router';
import { addAmounts } from '@zarvo/bill-model/amounts';
import { CASH_PARTY_NAME } from '@zarvo/bill-model/bill-payload';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import { formatMoney } from '@zarvo/values/format';
import { useEffect, useRef, useState } from 'react';
import { EntryFrame } from '~/entry/entry-frame';
import { twoDecimals } from '~/entry/grid-formats';
import type { EntrySaving } from '~/entry/use-entry-save';
import { DocTotals } from '~/kit/document/doc-section';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Button, buttonClass } from '~/kit/fields/button';
import { ContextHelp } from '~/kit/fields/context-help';
import { formatReportQuantity } from '~/kit/figures/formats';
import { usePausedFields } from '~/kit/form/paused-fields';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { useSteady } from '~/kit/keyboard/unchanged';
import { KeyLegend } from '~/kit/legend/key-legend';
import { useUnsavedEdits, whenEditsMayGo } from '~/kit/question/unsaved-edits';
import { useAwaitedLists } from '~/kit/screen/awaited-lists';
import { ErrorLine } from '~/kit/screen/error-line';
import { LoadingState } from '~/kit/screen/view-states';
import { numberNotices } from '~/masters/document-books';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { keyText } from '~/runtime/keyboard/key-text';
import { onAskedAgain } from '~/runtime/navigation/asked-again';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { buyerNotices } from '../buyer-notices';
import { QUICK_BILL_FIELDS } from '../quick-bill-books';
import { HeaderFields } from './header-fields';
import { ItemRow } from './item-row';
import { isQuickBillTyped, type QuickBill, visibleFields } from './quick-bill';
import styles from './screen.module.css';
import { useQuickBill } from './use-quick-bill';
import { useSaveQuickBill } from './use-save-quick-bill';

const TITLE = 'Quick bill';

/** A sale of a few known items: their units, and the bill is printed. */
export function Screen() {
  const [round, setRound] = useState(0);
  return <QuickBillScreen key={round} onNext={() => setRound(round + 1)} />;
}

interface QuickBillGiven {
  /** Begins a bill as whoever comes from another screen finds it. */
  onNext: () => void;
}

function QuickBillScreen({ onNext }: QuickBillGiven) {
  const entry = useQuickBill();
  const { loadError, askAgain } = useAwaitedLists(entry.isLoaded, entry.error);
  usePausedFields();
  if (loadError) return <ErrorLine error={loadError} onRetry={askAgain} />;
  // The entry waits for what it shows, since the focus begins in its first field.
  return entry.isLoaded ? (
    <QuickBillEntry entry={entry} onNext={onNext} />
  ) : (
    <LoadingState label="Loading…" />
  );
}

function QuickBillEntry({ entry, onNext }: QuickBillGiven & { entry: ReturnType<typeof useQuickBill> }) {
  const { typed, bill, setup, masters, books, companyState, selfDetails } = entry;
  const throughMainDevice = useRuntime().mode === 'connected_primary';
  const touch = useTouchMode();
  const [more, setMore] = useState(false);
  const items = useRef<HTMLUListElement>(null);
  const saving = useSaveQuickBill({
    typed,
    bill,
    selfDetails,
    layout: setup.layout,
    throughMainDevice,
    startOver: entry.startOver,
    firstField: () => items.current?.querySelector('input') ?? null,
  });
  useUnsavedEdits(bill.lines.length > 0, { saving: saving.submitting });
  const isTyped = isQuickBillTyped(typed, bill);
  const beginNext = useSteady(() => {
    // Behind a bill that is being saved the next one comes by itself.
    if (isTyped && !saving.submitting) whenEditsMayGo(onNext);
  });
  useEffect(() => onAskedAgain(beginNext), [beginNext]);
  const visible = visibleFields(setup.shown, { ...bill, more });
  const hidden = QUICK_BILL_FIELDS.length - visible.size;
  const { book } = bill;
  useEffect(() => {
    // A field that gets hidden, such as the book once it is chosen, takes the focus with it.
    if (hidden && !focusedElement()) focusMainStart();
  }, [hidden]);

  return (
    <EntryFrame
      saving={saving}
      loading={saving.submitting}
      loadError={null}
      markTouched={() => undefined}
      title={TITLE}
      number={book && { text: `${book.series}${book.current_number}`, meaning: 'Next bill number' }}
      help={
        <ContextHelp label="Quick bill help">
          <Help />
        </ContextHelp>
      }
      tags={<MoreFields more={more} hidden={hidden} onToggle={() => setMore(!more)} />}
      notices={{
        'The number of this bill': book ? numberNotices('SIN', [book]) : [],
        'The buyer of this bill': buyerNotices(
          'SIN',
          bill.party,
          billTotals(bill.lines, bill.tax).net,
          visible.has('party') && visible.has('place')
            ? undefined
            : `${touch ? 'More' : `More (${keyText('details')})`} shows their fields.`,
        ),
      }}
      totals={<Totals bill={bill} />}
      controls={<Controls saving={saving} canSave={isTyped} throughMainDevice={throughMainDevice} />}
    >
      <HeaderFields
        {...{ bill, books, companyState, visible }}
        onChange={entry.change}
        onPayment={entry.choosePayment}
      />
      {bill.entries.length ? (
        <ul ref={items} aria-label="Items" className={styles.items}>
          {bill.entries.map((one, index) => {
            const item = masters.get(one.product);
            return (
              item && (
                <ItemRow
                  key={one.product}
                  item={item}
                  entry={one}
                  lines={bill.lines}
                  date={entry.today}
                  visible={visible}
                  begins={index === 0}
                  onUnits={units => entry.changeUnits(one, units)}
                  onRate={rate => entry.changeRate(one.product, rate)}
                />
              )
            );
          })}
        </ul>
      ) : (
        <p className={styles.empty}>
          No items are set up for the quick bill yet.{' '}
          <Link to="/transactions/quick-bill/setup" data-autofocus="" className={buttonClass('primary')}>
            Set up the quick bill
          </Link>
        </p>
      )}
    </EntryFrame>
  );
}

interface MoreFieldsProps {
  more: boolean;
  hidden: number;
  onToggle: () => void;
}

function MoreFields({ more, hidden, onToggle }: MoreFieldsProps) {
  const enabled = more || hidden > 0;
  useScreenKeys({
    details: {
      run: onToggle,
      label: more ? 'Fewer fields' : 'More fields',
      enabled,
      when: focusWhen.anywhere,
    },
  });
  return (
    <>
      <button
        type="button"
        data-enter-skip=""
        className={toolbarButtonClass()}
        aria-pressed={more}
        disabled={!enabled}
        onClick={onToggle}
      >
        {more ? '− Fewer' : '⋯ More'}
      </button>
      <Link
        to="/transactions/quick-bill/setup"
        data-enter-skip=""
        aria-label="Set up the quick bill"
        className={toolbarButtonClass()}
      >
        ⚙ Set up
      </Link>
    </>
  );
}

interface ControlsProps {
  saving: EntrySaving;
  canSave: boolean;
  throughMainDevice: boolean;
}

function Controls({ saving, canSave, throughMainDevice }: ControlsProps) {
  const { submitting, submit } = saving;
  const enabled = canSave && !submitting;
  const printLabel = throughMainDevice ? 'Save & print on main device' : 'Save & print';
  const print = () => void submit({ output: 'printer' });
  const when = focusWhen.anywhere;
  useScreenKeys({
    save: { run: () => void submit(), label: 'Save', enabled, when },
    print: { run: print, label: printLabel, enabled, when, saves: true },
  });
  return (
    <KeyLegend
      keys={['next', 'stopEdit', { letter: '+ −', label: 'Units' }, 'back']}
      omit={['save', 'print']}
    >
      <Button type="submit" disabled={!enabled} {...shortcutProps('save')}>
        <KeyHint job="save" /> {submitting ? 'Saving…' : 'Save'}
      </Button>
      <Button look="primary" disabled={!enabled} onClick={print} {...shortcutProps('print')}>
        <KeyHint job="print" /> {printLabel}
      </Button>
    </KeyLegend>
  );
}

function Totals({ bill: { lines, tax } }: { bill: QuickBill }) {
  const totals = billTotals(lines, tax);
  const gst = addAmounts(addAmounts(totals.cgst, totals.sgst), totals.igst);
  return (
    <DocTotals
      label="Bill totals"
      figures={[
        { label: 'Items', value: String(totals.lines) },
        { label: 'Units', value: formatReportQuantity(totals.units) },
        { label: tax.isIgst ? 'IGST' : 'GST', value: twoDecimals(gst) },
      ]}
      net={formatMoney(totals.net)}
    />
  );
}

function Help() {
  return (
    <>
      <p>
        A cash sale of the items set up for the quick bill. Type the units of an item, or press + and − (the
        buttons beside it on a phone); the rate is the sale price including GST and can be changed. Enter
        moves to the next field. Each item's units are taken from its batches nearest expiry first, a line per
        batch, as you would pick them.
      </p>
      <p>
        Only the fields chosen in the setup show. More ({keyText('details')}) shows the rest, such as the
        customer, mobile, GSTIN, cash or credit, date and bill book, and each item's stock, batch, GST and
        MRP. A customer left blank on a cash bill is billed as {CASH_PARTY_NAME}.
      </p>
      <p>
        {keyText('save')} saves and {keyText('print')} saves and prints. On a phone or computer that edits
        through the main device, the bill prints on the main device's printer, with nothing to press there; if
        it cannot print, the bill is still saved and Print here prints it on this device. The setup (pad 1, Q,
        then S) chooses the items, the bill book, the fields shown, and the printer and layout.
      </p>
    </>
  );
}
