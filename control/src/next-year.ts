import { parseArgs } from 'node:util';
import { rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { formatDate, formatMoney } from '@zarvo/values/format';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { runCommand } from './command';
import { type MadeYear, makeYear, type YearOrder } from './companies/make-year';
import type { ControlRecords } from './control';
import { shownCompany, shownName } from './shown-name';

// `npm run control -- next-year`: makes a company's next financial year, whether or not the service runs. The service
// itself gives it, too, and tells the first line of the answer.

await runCommand('next-year', readOrder, async (control, order) =>
  order ? reportOf(await makeYear(control, order)) : companies(control),
);

/** Reads which company's year is wanted; null where none is named. */
function readOrder(words: string[]): YearOrder | null {
  const { values } = parseArgs({
    args: words,
    options: {
      store: { type: 'string' },
      'closing-stock': { type: 'string' },
    },
  });
  if (!values.store) return null;
  const stock = values['closing-stock'];
  if (stock === undefined || stock === 'inclusive' || stock === 'exclusive') {
    return { store: values.store, closingStock: stock };
  }
  if (!/^\d+(\.\d{1,2})?$/.test(stock)) {
    throw new Refusal(
      400,
      '--closing-stock is "inclusive" or "exclusive" of GST, or an amount such as 250000.50.',
    );
  }
  return { store: values.store, closingStock: Number(stock) };
}

function companies(control: ControlRecords): string[] {
  const found = rows<{ id: string; trade_name: string; place: string; years: string }>(
    control.database,
    `SELECT stores.id, trade_name, place, group_concat(fy_start || ' to ' || fy_end, ', ') AS years
     FROM stores LEFT JOIN (SELECT * FROM ledgers ORDER BY fy_start) ledgers ON store = stores.id
     GROUP BY stores.id ORDER BY trade_name, stores.id`,
  );
  if (!found.length) return ['There is no company yet. Create it in Zarvo first.'];
  return [
    ...found.map(({ id, years, ...company }) => `--store ${id}  ${shownCompany(company)}: ${years}`),
    'Name one of them to make its next year.',
  ];
}

function reportOf(made: MadeYear): string[] {
  const { year, netResult } = made;
  const span = `${formatDate(year.start)} to ${formatDate(year.end)}`;
  const result = `${netResult < 0 ? 'Net loss' : 'Net profit'} of the old year: ${formatMoney(Math.abs(netResult))}`;
  return [
    `${shownName(made.company)}: books made for ${span}`,
    `From the old year's backup of ${formatIstDateTime(made.takenAt)}; what was entered later comes over by itself, once the new year is opened on the main device.`,
    `Accounts with a balance: ${made.accounts}. Items with stock: ${made.items}.`,
    `Goods waiting for their bill: ${made.openGoods}. Cheques waiting for the bank: ${made.openCheques}.`,
    `Closing stock: ${formatMoney(made.closingStock)}`,
    result,
    ...made.notices.map(notice => `- ${notice}`),
  ];
}
