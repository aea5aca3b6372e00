/*
 * Turns price analysis lines into the rows, totals and counts of the report, and into the choices
 * its filters offer. Stray sales leave first, then the party, company and group filters apply,
 * then the find text, and what remains is grouped by party, sorted and summed. A scan of the lines
 * tells which columns have anything in them, judged both before and after the find.
 */
import type { Filled } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { distinctNames, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import type { PriceAnalysisLine, PriceReport } from './lines';
import { type PriceAnalysisSearch, priceAnalysisSortKeys } from './route';

export interface PriceAnalysisView extends ReportModelResult<PriceAnalysisLine> {
  parties: number;
  returns: number;
  unpriced: number;
}

type Told = Record<'returns' | 'goods' | 'batch' | 'made' | 'ltkg' | 'agreed', boolean>;

export type PriceAnalysisChoices = Pick<
  PriceAnalysisSearch,
  'cash' | 'party' | 'mfr' | 'group' | 'q' | 'sort'
>;

export function buildPriceAnalysisView(
  report: PriceReport,
  lines: readonly PriceAnalysisLine[],
  { cash, party, mfr, group, q, sort }: PriceAnalysisChoices,
  table: ColumnTable<PriceAnalysisLine>,
): PriceAnalysisView {
  const parties = new Set(party);
  const companies = new Set(mfr);
  const groups = new Set(group);
  const hasAll = cash && !party.length && !mfr.length && !group.length;
  // Chosen parties overrule the cash choice: with only Ravi chosen, cash bills drop out even while
  // `cash` is true. With none chosen, cash lines stay out only if `cash` is false and the report
  // isn't the supplier one.
  const isOfParties = ({ party: { key, isCash } }: PriceAnalysisLine) =>
    parties.size ? parties.has(key) : cash || report === 'supplier' || !isCash;
  // This needs the whole list. After a find for a sale's bill number, the purchase that vouches
  // for the sale would be gone, and the sale would go with it.
  const listed = report === 'supplier' ? withoutStraySales(lines) : lines;
  const chosen = hasAll
    ? listed
    : listed.filter(
        line =>
          isOfParties(line) &&
          (!companies.size || companies.has(line.company)) &&
          (!groups.size || groups.has(line.group)),
      );
  const kept = q ? chosen.filter(reportLineMatcher(q)) : chosen;
  const view = buildVariantView(kept, {
    sort,
    sortKeys: priceAnalysisSortKeys,
    table,
    // The groups are the parties: the lines come party by party, in the order of names.
    group: { of: line => line.party.key, label: (_, first) => first.party.name, sort: [], compare: () => 0 },
  });
  const { has: foundHas, ...counts } = told(kept);
  // Without a find text `chosen` and `kept` are the same array, so one scan serves for both.
  const listedHas = q ? told(chosen).has : foundHas;
  const filled = (key: keyof Told): Filled => ({ listed: listedHas[key], found: foundHas[key] });
  // The rows hold one heading per party beside the lines, so 7 rows with 5 lines make 2 parties.
  // Columns that are filled together share one flag, such as `expiry` with `made` and `diff` with
  // `agreed`.
  return {
    ...view,
    parties: view.rows.length - view.lines.length,
    ...counts,
    filled: {
      type: filled('returns'),
      goods: filled('goods'),
      goodsDay: filled('goods'),
      batch: filled('batch'),
      made: filled('made'),
      expiry: filled('made'),
      ltkg: filled('ltkg'),
      agreed: filled('agreed'),
      diff: filled('agreed'),
    },
  };
}

/** In one pass: there may be 100,000 lines. */
function told(
  lines: readonly PriceAnalysisLine[],
): Pick<PriceAnalysisView, 'returns' | 'unpriced'> & { has: Told } {
  const has: Told = { returns: false, goods: false, batch: false, made: false, ltkg: false, agreed: false };
  let returns = 0;
  let unpriced = 0;
  for (const line of lines) {
    returns += Number(line.isReturn);
    unpriced += Number(!line.isPriced);
    has.goods ||= line.goods !== '';
    has.batch ||= line.batch !== '';
    has.made ||= line.hasDates;
    has.ltkg ||= line.converted !== 0;
    // An agreed price of 0 counts as none.
    has.agreed ||= line.agreed !== 0;
  }
  has.returns = returns > 0;
  return { has, returns, unpriced };
}

/**
 * Leaves out what was sold to a supplier who hasn't supplied such goods: there is nothing for it to be taken off from.
 */
function withoutStraySales(lines: readonly PriceAnalysisLine[]): PriceAnalysisLine[] {
  const key = ({ party, name }: PriceAnalysisLine) => `${party.key} ${name}`;
  // Sales count as returns in the supplier report, so a sale can't vouch for itself here; only a
  // line that isn't a return does.
  const supplied = new Set(lines.filter(line => !line.isReturn).map(key));
  return lines.filter(line => !line.isSale || supplied.has(key(line)));
}

/** The choices among parties, item companies, and the product groups of the chosen companies. */
export function priceAnalysisFilterOptions(lines: readonly PriceAnalysisLine[], mfr: readonly string[]) {
  const chosen = new Set(mfr);
  const parties = new Map<string, string>();
  const companies = new Set<string>();
  const groups = new Set<string>();
  let above: PriceAnalysisLine | undefined;
  for (const line of lines) {
    const { party, company, group } = line;
    // A party's lines stand together, and so do those of a product: each is looked at once.
    if (party !== above?.party && !party.isCash) parties.set(party.key, party.name);
    // `above` moves on only when the item changes. If a party begins with the item that ended the
    // one before, its name is set again for each such line, and the map still keeps one entry.
    if (line.item === above?.item) continue;
    above = line;
    companies.add(company);
    // Companies are gathered whatever is chosen, so that others can still be picked; only the
    // groups narrow.
    if (!chosen.size || chosen.has(company)) groups.add(group);
  }
  return {
    parties: [...parties].map(([value, label]) => ({ value, label })),
    manufacturers: distinctNames([...companies]),
    groups: distinctNames([...groups]),
  };
}
