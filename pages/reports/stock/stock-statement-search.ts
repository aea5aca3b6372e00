import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  type RawSearch,
  searchChoice,
  searchFlag,
  searchList,
  searchText,
} from '~/runtime/search/search-readers';
import {
  type StockNegative,
  type StockUnit,
  stockFigureKeys,
  stockNegativeOptions,
  stockUnitOptions,
} from './stock-choices';

export const stockGroupOptions = [
  { value: '', label: 'None' },
  { value: 'manufacturer', label: 'Manufacturer' },
  { value: 'technical', label: 'Technical name' },
] as const;

/** What the statement is grouped by. A family is a product in all its packings. */
export type StockGrouping = (typeof stockGroupOptions)[number]['value'] | 'family';

export const stockStatementSortKeys = ['item', 'page', 'manufacturer', ...stockFigureKeys] as const;
export const stockStatementHideable = ['serial', 'page', 'manufacturer', ...stockFigureKeys] as const;

export interface StockStatementSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category. */
  category: string;
  /** The items' tax group, such as "18%". */
  gst: string;
  /** The names of item companies; technical names follow. */
  mfr: string[];
  tech: string[];
  group: StockGrouping;
  /** Shows one line for each group. */
  summary: boolean;
  /** Returns have columns of their own. */
  returns: boolean;
  unit: StockUnit;
  /** Lists items without stock or movement, too. */
  zero: boolean;
  negative: StockNegative;
}

export function parseStockStatementSearch(search: RawSearch): StockStatementSearch {
  const group = searchChoice(search.group, stockGroupOptions, '');
  return {
    ...parseReportSearch(search, stockStatementSortKeys, stockStatementHideable, 'item'),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    gst: searchText(search.gst),
    mfr: searchList(search.mfr),
    tech: searchList(search.tech),
    group,
    summary: group !== '' && searchFlag(search.summary, false),
    returns: searchFlag(search.returns, true),
    unit: searchChoice(search.unit, stockUnitOptions, 'units'),
    zero: searchFlag(search.zero, false),
    negative: searchChoice(search.negative, stockNegativeOptions, 'show'),
  };
}

/** Reads the choices of the statement by families, whose packings add up only in litres or kilograms. */
export function parseGroupStatementSearch(search: RawSearch): StockStatementSearch {
  return {
    ...parseStockStatementSearch({ unit: 'bulk', ...search }),
    group: 'family',
    summary: searchFlag(search.summary, true),
    gst: '',
    tech: [],
  };
}

/** The unit that a category's stock is shown in at first: fertiliser is bought and reported in tonnes. */
export function defaultUnitForCategory(name: string): StockUnit {
  return name.toUpperCase().startsWith('FERT') ? 'tonnes' : 'bulk';
}
