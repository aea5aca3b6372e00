import { Link } from '@tanstack/react-router';
import { addAmounts } from '@zarvo/bill-model/amounts';
import { CASH_PARTY_NAME } from '@zarvo/bill-model/bill-payload';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import { useRef, useState } from 'react';
import { twoDecimals } from '~/entry/grid-formats';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Button } from '~/kit/fields/button';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { ErrorLine } from '~/kit/screen/error-line';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { keyText } from '~/runtime/keyboard/key-text';
import { PageTitle } from '~/runtime/page-title';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { QUICK_BILL_FIELDS } from '../quick-bill-books';
import { HeaderFields } from './header-fields';
import { ItemRow } from './item-row';
import { type QuickBill, visibleFields } from './quick-bill';
import styles from './screen.module.css';
import { useQuickBill } from './use-quick-bill';
import { useSaveQuickBill } from './use-save-quick-bill';

const TITLE = 'Quick bill';
const MOST_PROBLEMS = 3;
const unitsFormat = new Intl.NumberFormat('en-IN', { maximumFractionDigits: 3 });

/** A sale of a few known items: their units, and the bill is printed. */
export function Screen() {
  const entry = useQuickBill();
  const { bill, setup, masters, books, companyState, selfDetails, isLoaded } = entry;
  const throughMainDevice = useRuntime().mode === 'connected_primary';
  const [more, setMore] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  const { saving, problems, save } = useSaveQuickBill({
    bill,
    selfDetails,
    layout: setup.layout,
    throughMainDevice,
    startOver: entry.startOver,
    firstField: () => form.current?.querySelector<HTMLElement>('[data-autofocus]') ?? null,
  });

  const visible = visibleFields(setup.shown, { ...bill, more });
  const hidden = QUICK_BILL_FIELDS.length - visible.size;
  const canSave = isLoaded && !saving && bill.lines.length > 0;
  const printLabel = throughMainDevice ? 'Save & print on main device' : 'Save & print';
  const toggleMore = () => setMore(!more);
  const when = focusWhen.anywhere;
  useScreenKeys({
    save: { run: () => void save(false), label: 'Save', enabled: canSave, when },
    print: { run: () => void save(true), label: printLabel, enabled: canSave, when },
    details: {
      run: toggleMore,
      label: more ? 'Fewer fields' : 'More fields',
      enabled: more || hidden > 0,
      when,
    },
  });

  if (entry.error) return <ErrorLine error={entry.error} />;
  return (
    <form
      ref={form}
      aria-label={TITLE}
      autoComplete="off"
      onKeyDown={handleFormKeyDown}
      onSubmit={event => {
        event.preventDefault();
        if (canSave) void save(false);
      }}
    >
      <PageTitle title={TITLE} />
      <WorkbenchHeader
        title={TITLE}
        help={<Help />}
        beside={
          bill.book && (
            <span title="Next bill number">
              No. {bill.book.series}
              {bill.book.current_number}
            </span>
          )
        }
      >
        <button
          type="button"
          data-enter-skip=""
          className={toolbarButtonClass()}
          aria-pressed={more}
          disabled={!more && !hidden}
          onClick={toggleMore}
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
      </WorkbenchHeader>
      <fieldset disabled={saving} className={styles.screen}>
        <HeaderFields {...{ bill, books, companyState, visible }} onChange={entry.change} />
        {bill.entries.length > 0 && (
          <ul aria-label="Items" className={styles.items}>
            {bill.entries.map((one, index) => {
              const item = masters.get(one.product);
              return (
                item && (
                  <ItemRow
                    key={one.product}
                    item={item}
                    entry={one}
                    lines={bill.lines}
                    date={bill.date}
                    visible={visible}
                    begins={index === 0}
                    onUnits={units => entry.changeUnits(one.product, units)}
                    onRate={rate => entry.changeRate(one.product, rate)}
                  />
                )
              );
            })}
          </ul>
        )}
        {!isLoaded && <p>Loading…</p>}
        {isLoaded && !bill.entries.length && (
          <p>
            No items are set up for the quick bill yet.{' '}
            <Link to="/transactions/quick-bill/setup">Set up the quick bill</Link>.
          </p>
        )}
        {problems.length > 0 && (
          <div role="alert" className={styles.problems}>
            {problems.slice(0, MOST_PROBLEMS).map(problem => (
              <div key={problem}>{problem}</div>
            ))}
            {problems.length > MOST_PROBLEMS && `…and ${problems.length - MOST_PROBLEMS} more.`}
          </div>
        )}
        <Totals bill={bill} />
      </fieldset>
      <KeyLegend
        keys={['next', 'stopEdit', { letter: '+ −', label: 'Units' }, 'back']}
        omit={['save', 'print']}
      >
        <Button type="submit" disabled={!canSave} {...shortcutProps('save')}>
          <KeyHint job="save" /> {saving ? 'Saving…' : 'Save'}
        </Button>
        <Button
          look="primary"
          disabled={!canSave}
          onClick={() => void save(true)}
          {...shortcutProps('print')}
        >
          <KeyHint job="print" /> {printLabel}
        </Button>
      </KeyLegend>
    </form>
  );
}

function Totals({ bill: { lines, tax } }: { bill: QuickBill }) {
  const totals = billTotals(lines, tax);
  const gst = addAmounts(addAmounts(totals.cgst, totals.sgst), totals.igst);
  return (
    <section aria-label="Bill totals" className={styles.totals}>
      <span>Items {totals.lines}</span>
      <span>Units {unitsFormat.format(totals.units)}</span>
      <span>
        {tax.isIgst ? 'IGST' : 'GST'} {twoDecimals(gst)}
      </span>
      <strong>Net amount ₹{twoDecimals(totals.net)}</strong>
    </section>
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
        Only the fields chosen in the setup show. {keyText('details')} (More) shows the rest, such as the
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
