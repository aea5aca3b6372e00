/*
 * Shows a dialog with the earlier purchases or sales of one bill line's item, fetched from the
 * books when the dialog has a line. The rows come back marked as this party's or not and are split
 * into two groups in that order. One flag, hasGstin, decides throughout whether rates are shown
 * before GST or with it, so headings, figures and the note at the foot have to follow it together.
 * On a phone each row folds into a single cell.
 */
import { useQuery } from '@tanstack/react-query';
import { type BillLine, isInwardType } from '@zarvo/bill-model/bill-line';
import { listPriceHistory, type PriceHistoryLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillParty, BillType } from '@zarvo/native-contract/books/document-fields';
import { formatDate } from '@zarvo/values/format';
import { cleanGstin } from '@zarvo/values/gstin';
import { roundToPaise } from '@zarvo/values/rounding';
import { Fragment, memo, useRef } from 'react';
import { formatGridAmount, formatGridPercent, formatGridQuantity } from '~/entry/grid-formats';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { PhoneLine } from '~/kit/grid/phone/phone-line';
import { classNames } from '~/kit/theme/class-names';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery } from '~/runtime/books/call-books';
import styles from './past-rates-dialog.module.css';

interface PastRatesDialogProps {
  /** The dialog is open while there is a line. */
  line: BillLine | undefined;
  docType: BillType;
  /**
   * True shows rates before GST, false shows rates that include it.
   */
  hasGstin: boolean;
  party: BillParty;
  onClose: () => void;
}

/** What the line's item was sold or bought for before: to this party first, then to others. */
export const PastRatesDialog = memo(function PastRatesDialog({
  line,
  onClose,
  ...given
}: PastRatesDialogProps) {
  // Gets the focus when the dialog opens, so that the keys scroll the list at once.
  const list = useRef<HTMLElement>(null);
  // The content exists only while there is a line, so PastRates can rely on having one and its
  // query isn't mounted while the dialog is closed. Closing only calls onClose; the owner has to
  // clear the line.
  return (
    <Dialog open={line !== undefined} onOpenChange={open => !open && onClose()}>
      {line && (
        <DialogContent className={styles.rates ?? ''} initialFocus={list}>
          <PastRates {...given} line={line} listRef={list} />
        </DialogContent>
      )}
    </Dialog>
  );
});

/**
 * The wording for each kind of history. The keys are also the values of kind that the query sends,
 * so they can't be renamed here alone.
 */
const WORDS = {
  purchase: { title: 'Bought before', lines: 'purchases', party: 'Supplier' },
  sale: { title: 'Sold before', lines: 'sales', party: 'Party' },
};

type PastRatesProps = Omit<PastRatesDialogProps, 'line' | 'onClose'> & {
  line: BillLine;
  listRef: React.RefObject<HTMLElement | null>;
};

/**
 * Takes the line as given and never undefined, and uses the ref of the dialog so that the focus
 * lands on its scrolling section.
 */
function PastRates({ line, docType, hasGstin, party, listRef }: PastRatesProps) {
  const kind = isInwardType(docType) ? 'purchase' : 'sale';
  const words = WORDS[kind];
  const name = party.name.trim();
  // A line without a chosen item has no product id to ask about, so the query is held back.
  // Account, GSTIN and name all go along, since a party may have been typed without an account;
  // the answer says which lines are its own.
  const { data, error, isPending } = useQuery({
    ...booksQuery(listPriceHistory, {
      parameters: { id: line.product_id },
      query: { kind, account: party.account_id, gstin: cleanGstin(party.gstin), name },
    }),
    enabled: line.product_id !== '',
  });
  // The defaults let the table be drawn before the answer is there: both groups are then empty and
  // drop out.
  const { lines = [], previous_year: previousYear = '' } = data?.data ?? {};
  const own = lines.filter(one => one.this_party);
  const others = lines.filter(one => !one.this_party);
  // With 3 own lines and 5 others on a sale, the titles are "Ravi: last 3" and "Other sales:
  // latest 5". With no own lines the first group is dropped and the second reads "Latest 5 sales".
  // The titles also serve as React keys, so they must differ.
  const groups = [
    { title: `${name || 'this party'}: last ${own.length}`, lines: own },
    {
      title: own.length
        ? `Other ${words.lines}: latest ${others.length}`
        : `Latest ${others.length} ${words.lines}`,
      lines: others,
    },
  ].filter(group => group.lines.length > 0);
  const phone = usePhoneLayout();
  const titles = ['Date', 'Bill', words.party, 'Place', 'Batch', 'Units'];
  // Three headings in either case. The group row spans the 6 titles and these 3, so a new column
  // needs its heading here or in titles and its cell in PastRate.
  const rates = hasGstin ? ['Rate', 'Disc %', 'Net rate'] : ['Rate incl.', 'Disc %', 'Net incl.'];

  return (
    <>
      <DialogHeader>
        <DialogTitle>
          {words.title}: {line.name}
        </DialogTitle>
      </DialogHeader>
      <section
        ref={listRef}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys.
        tabIndex={0}
        aria-label={`Earlier ${words.lines} of ${line.name || 'the item'}`}
        className={styles.list}
      >
        <table className={classNames(styles.table, phone && styles.phone)}>
          {!phone && (
            <thead>
              <tr>
                {[...titles, ...rates].map(title => (
                  <th key={title}>{title}</th>
                ))}
              </tr>
            </thead>
          )}
          <tbody>
            {groups.map(group => (
              <Fragment key={group.title}>
                <tr className={styles.group}>
                  <td colSpan={phone ? 1 : titles.length + rates.length}>{group.title}</td>
                </tr>
                {group.lines.map(one => (
                  <PastRate key={one.id} line={one} hasGstin={hasGstin} phone={phone} />
                ))}
              </Fragment>
            ))}
          </tbody>
        </table>
        {isPending && <p className={styles.note}>Loading…</p>}
        {error && (
          <p role="alert" className={styles.problem}>
            {errorMessage(error)}
          </p>
        )}
        {data && !lines.length && <p className={styles.note}>No earlier {words.lines} of this item.</p>}
      </section>
      <p className={styles.note}>
        {hasGstin ? 'Rates before GST' : 'Rates include GST'}; net rate is the line after its discounts, per
        unit.
        {previousYear && ` Last year's books (${previousYear}) are included.`}
      </p>
    </>
  );
}

interface PastRateProps {
  line: PriceHistoryLine;
  hasGstin: boolean;
  phone: boolean;
}

/**
 * Draws one earlier bill line, as nine cells or as one phone cell. With taxable 900, discount 100
 * and quantity 10, the amount before discount is 1000, so the discount is 10 percent and the net
 * rate 90. Without hasGstin the net rate starts from net_amount instead: 1062 gives 106.20.
 */
function PastRate({ line, hasGstin, phone }: PastRateProps) {
  const { discount, taxable, quantity } = line;
  const before = taxable + discount;
  const net = hasGstin ? taxable : line.net_amount;
  const rate = formatGridAmount(hasGstin ? line.rate : line.rate_incl);
  // The percentage is worked out before GST in both cases. A line whose amount before discount is
  // 0 gets 0 instead of a division by zero, as does the net rate when the quantity is 0.
  const percent = formatGridPercent(before ? roundToPaise((discount / before) * 100) : 0);
  const netRate = formatGridAmount(quantity ? roundToPaise(net / quantity) : 0);
  // The phone layout has no heading row, so batch, units and discount carry their words with them.
  // Its single cell matches the colSpan of 1 on the group rows.
  if (phone) {
    return (
      <tr>
        <td>
          <PhoneLine
            name={line.party}
            figure={rate}
            details={[
              formatDate(line.date),
              [line.bill, line.year].filter(Boolean).join(' '),
              line.place,
              line.batch && `batch ${line.batch}`,
              `${formatGridQuantity(quantity)} units`,
              percent && `less ${percent}% = ${netRate}`,
            ]}
          />
        </td>
      </tr>
    );
  }
  return (
    <tr>
      <td>{formatDate(line.date)}</td>
      <td>
        {line.bill}
        {line.year && <small title={`Last year's books (${line.year})`}> {line.year}</small>}
      </td>
      <td>{line.party}</td>
      <td>{line.place}</td>
      <td>{line.batch}</td>
      <td>{formatGridQuantity(quantity)}</td>
      <td>{rate}</td>
      <td>{percent}</td>
      <td>{netRate}</td>
    </tr>
  );
}
