/*
 * Builds the printed form of a statement from the lines to print and the choices in the address.
 * The choice that the kind names as its key line heads the paper, and the item or party choices
 * that are not the head go below as notes. Totals are taken as they are given, with a note added
 * on lines whose item has no known size.
 */
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, notesBelow } from '~/kit/report/print/print-model';
import { missingSizeCount } from '~/reports/stock/missing-size';
import { stockUnitNotes } from '~/reports/stock/stock-figures';
import { groupLabel } from './columns';
import type { BillLineStatementKind } from './kinds';
import type { BillStatementLine } from './model';
import type { BillLineStatementSearch } from './search';

interface StatementPaper {
  kind: BillLineStatementKind;
  search: BillLineStatementSearch;
  category: string;
  /** The name of the account, for a statement about one. */
  account: string;
  /** The names of items and parties, by the ids and keys in the address. */
  names: ReadonlyMap<string, string>;
}

export function billLineStatementPaper(
  {
    lines,
    total,
    marked,
    find,
    order,
  }: Pick<PrintedList<BillStatementLine>, 'lines' | 'total' | 'marked' | 'find' | 'order'>,
  { kind, search, category, account, names }: StatementPaper,
): ReportPaper {
  const { start_date, end_date, item, party, place, mfr, match, group, summary, unit } = search;
  // A key without a name prints as itself, so a choice kept in the address still shows when no
  // line carries it. No keys give an empty string, which makes the heads fall back to '* All'.
  const named = (keys: readonly string[]) => keys.map(key => names.get(key) ?? key).join(', ');
  // Only the head under kind.keyLine is printed. The choices below test the same field, so that
  // nothing is printed twice: with the party as head, two customers read 'Customer Name : A, B'
  // and the party note is left out.
  const heads = {
    account: `Account : ${account || '—'}`,
    item: `Product Name : ${named(item) || '* All'}`,
    party: `${kind.partyTitle} Name : ${named(party) || '* All'}`,
  };
  const missingSize = unit === 'units' ? 0 : lines.filter(line => line.missesSize).length;
  return {
    title: kind.printTitle,
    about: kind.keyLine === 'account' ? account : undefined,
    lines: [
      { label: heads[kind.keyLine] },
      {
        label: dateRangeLine(start_date, end_date),
        value: [stockUnitNotes[unit], marked].filter(Boolean).join(' · '),
      },
    ],
    choices: [
      search.category && `Category : ${category}`,
      kind.keyLine !== 'item' && item.length > 0 && `Product : ${named(item)}`,
      kind.keyLine !== 'party' && party.length > 0 && `${kind.partyTitle} : ${named(party)}`,
      place.length > 0 && `Area : ${place.join(', ')}`,
      mfr.length > 0 && `Manufacturer : ${mfr.join(', ')}`,
      search.billed && 'Billed goods only',
      match && `Returned from sales (${match === 'Dealer' ? 'dealers' : 'farmers'})`,
      ...saleBillFilterNotes(search),
      find,
      group && `Grouped by ${groupLabel(group).toLowerCase()}${summary ? ' (summary)' : ''}`,
      order,
    ].filter(choice => typeof choice === 'string'),
    totals: [total, ...notesBelow([missingSizeCount(missingSize)])],
  };
}
