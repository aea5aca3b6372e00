/*
 * Builds the print model of the accounts list from its rows, the two side totals and the choices
 * in force. The columns that differ only in key, title or sign come from the local helpers text
 * and side, and those for type and representative are spread in only when shown asks for them. The
 * totals are not summed here, so debit and credit must belong to the same rows.
 */
import { blankZero, formatReportAmount } from '~/kit/figures/formats';
import type { PrintColumn, ReportPrintModel } from '~/kit/report/print/print-model';
import type { ShownColumns } from './columns';
import { type AccountList, type AccountRow, openingText } from './model';

const amountOrBlank = blankZero(formatReportAmount);

export function accountsPrint(
  { rows, debit, credit }: AccountList,
  shown: ShownColumns,
  choices: { type: string; q: string },
): ReportPrintModel<AccountRow> {
  const text = (key: string, title: string): PrintColumn<AccountRow> => ({
    key,
    title,
    kind: 'text',
    maxEm: 12,
    value: row => row.text[key] ?? '',
  });
  const side = (key: string, title: string, sign: 1 | -1): PrintColumn<AccountRow> => ({
    key,
    title,
    kind: 'figure',
    // A balance of 75.5 gives 75.5 with sign 1 and 0 with sign -1.
    value: ({ figures }) => amountOrBlank(Math.max(0, sign * (figures.balance ?? 0))),
  });
  // A type or q that is empty leaves an empty string in choices, not a shorter list.
  return {
    title: 'HEAD OF ACCOUNTS',
    footer: 'Head of Accounts',
    choices: [choices.type && `A/c Type : ${choices.type}`, choices.q && `Find : ${choices.q}`],
    columns: [
      { key: 'name', title: 'A/c Name', kind: 'text', fill: true, value: row => row.name },
      text('place', 'City'),
      ...(shown.type ? [text('type', 'A/c Type')] : []),
      { ...text('group', 'Group'), exportOnly: true },
      ...(shown.rep ? [{ ...text('rep', 'Rep.'), kind: 'code' as const }] : []),
      { key: 'phone', title: 'Phone', kind: 'code', value: row => row.account.phone },
      { key: 'gstin', title: 'GSTIN', kind: 'code', exportOnly: true, value: row => row.gstins },
      {
        key: 'opening',
        title: 'Op. Balance',
        kind: 'figure',
        exportOnly: true,
        value: row => openingText(row.account),
      },
      side('debit', 'Debit', -1),
      side('credit', 'Credit', 1),
    ],
    rows,
    totals: [
      {
        label: `Total · ${rows.length} accounts`,
        values: { debit: formatReportAmount(debit), credit: formatReportAmount(credit) },
      },
    ],
    emptyText: 'No accounts match.',
  };
}
