import { nameWithoutPlace } from '@zarvo/values/ledger-name';
import { partyKey } from '@zarvo/values/party-key';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { compareText, placeComparison } from '@zarvo/values/text-order';
import type { Figures } from '~/kit/figures/sum-figures';
import { type ColumnTable, figureKeysOf } from '~/kit/report/list-columns';
import type { FigureEnds } from '~/kit/report/longest-figures';
import {
  linesAt,
  type ReportLine,
  type ReportModelResult,
  reportLineMatcher,
  type TellFigure,
} from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { capitals, type JoinedTurnover, type TurnoverParty } from './joined-turnover';
import { type GroupTurnoverSearch, groupTurnoverSortKeys } from './route';

export interface GroupColumn {
  /** The column's key: "g:" and the group's name in capitals. */
  key: string;
  name: string;
  code: string;
  /** Of all quantities of its lines. */
  ends: FigureEnds;
}

export interface GroupTurnover {
  lines: readonly ReportLine[];
  /** The groups that the lines have, by name. */
  groups: GroupColumn[];
  /** The groups that have a column of their own. */
  columns: GroupColumn[];
  /** Of the turnover of all lines. */
  turnoverEnds: FigureEnds;
}

/** The most groups that have columns: those with the largest turnover. A large shop has a thousand groups. */
const MOST_COLUMNS = 50;

type TurnoverChoices = Pick<GroupTurnoverSearch, 'kind' | 'unit' | 'groups' | 'rep' | 'area' | 'view'>;

/** The parties or areas that the choices leave, and the groups that they had goods of. */
export function chosenTurnover(
  { groups, parties, cells, count }: JoinedTurnover,
  choices: TurnoverChoices,
): GroupTurnover {
  const { unit, view } = choices;
  const passes = (names: readonly string[], name: string) => !names.length || names.includes(capitals(name));
  const keys = groups.map(({ name }) => (name && passes(choices.groups, name) ? groupKey(name) : ''));
  const { party: partyOf, group: groupOf, paise } = cells;
  const [quantities, parts] = unit === 'kg' ? [cells.converted, 1_000_000] : [cells.units, 1000];
  const tellFigures = (told: readonly number[], tell: TellFigure) => {
    for (const cell of told) {
      tell('turnover', (paise[cell] ?? 0) / 100);
      tell(keys[groupOf[cell] ?? 0] ?? '', (quantities[cell] ?? 0) / parts);
    }
  };
  const linesById = new Map<string, TurnoverLine>();
  const lineOf = parties.map(party => {
    if (!passes(choices.area, areaName(party)) || !passes(choices.rep, party.representative))
      return undefined;
    const id =
      view === 'summary' ? `area:${capitals(party.area)}` : partyKey(party.id, party.name, party.area);
    const line = linesById.get(id) ?? new TurnoverLine(id, party, choices, tellFigures);
    linesById.set(id, line);
    return line;
  });
  const turnover = new Map<number, number>();
  // What a party took and what it returned end its figures. To add up those of every line would take longer.
  const endsOf = groups.map(() => ({ least: 0, most: 0, isWhole: true }));
  const turnoverEnds = { least: 0, most: 0 };
  for (let cell = 0; cell < count; cell += 1) {
    const line = lineOf[partyOf[cell] ?? 0];
    const group = groupOf[cell] ?? 0;
    if (!line || !keys[group]) continue;
    line.cells.push(cell);
    const amount = paise[cell] ?? 0;
    turnover.set(group, (turnover.get(group) ?? 0) + amount);
    widen(turnoverEnds, amount / 100);
    const ends = endsOf[group];
    if (ends) widen(ends, (quantities[cell] ?? 0) / parts);
  }

  const met = [...turnover].sort(([, a], [, b]) => Math.abs(b) - Math.abs(a)).map(([group]) => group);
  const columnsOf = (places: readonly number[]) =>
    places
      .flatMap(place => {
        const group = groups[place];
        const ends = endsOf[place];
        if (!group || !ends) return [];
        return { key: groupKey(group.name), name: group.name, code: group.code || group.name, ends };
      })
      .sort((a, b) => compareText(a.name, b.name) || compareText(a.code, b.code));
  const columns = columnsOf(met.slice(0, MOST_COLUMNS));
  const lines = inOrder([...linesById.values()].filter(line => line.cells.length));
  return { lines, groups: columnsOf(met), columns, turnoverEnds };
}

export function buildGroupTurnoverView(
  lines: readonly ReportLine[],
  { view, q, sort }: Pick<GroupTurnoverSearch, 'view' | 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  return buildVariantView(lines.filter(reportLineMatcher(q)), {
    sort,
    sortKeys: [...groupTurnoverSortKeys, ...figureKeysOf(table)],
    table,
    group:
      view === 'summary'
        ? undefined
        : {
            of: line => capitals(line.text.area ?? ''),
            label: value => value || NO_AREA,
            sort: [],
          },
  });
}

function widen(ends: FigureEnds, figure: number): void {
  if (figure < 0) ends.least += figure;
  else ends.most += figure;
  if (ends.isWhole) ends.isWhole = Number.isInteger(figure);
}

/** The choice for parties without an area. */
const NO_AREA = '* No area';

function areaName({ area }: TurnoverParty): string {
  return area.trim() || NO_AREA;
}

/** The lines by area, then by name. */
function inOrder(lines: readonly TurnoverLine[]): TurnoverLine[] {
  const byArea = placeComparison(lines.map(({ text }) => text.area ?? ''));
  const byName = placeComparison(lines.map(({ name }) => name));
  const places = Uint32Array.from(lines.keys());
  return linesAt(
    lines,
    places.sort((a, b) => byArea(a, b) || byName(a, b)),
  );
}

/**
 * The line of a party, or of an area. It adds up its figures when they are asked for: few of 10,000 parties are ever in
 * view.
 */
class TurnoverLine implements ReportLine {
  readonly kind = 'line';
  readonly item = '';
  readonly name: string;
  readonly text: Readonly<Record<string, string>>;
  readonly hidden: Readonly<Record<string, string>>;
  /** The places of the line's cells. */
  readonly cells: number[] = [];
  #figures: Figures | undefined;

  constructor(
    readonly id: string,
    party: TurnoverParty,
    { kind, view }: TurnoverChoices,
    private readonly tellFigures: (cells: readonly number[], tell: TellFigure) => void,
  ) {
    const area = party.area.trim();
    const ofAreas = view === 'summary';
    this.name = ofAreas ? areaName(party) : partyName(party, kind);
    this.text = { area, ...(!ofAreas && { rep: party.representative.trim() }) };
    this.hidden = ofAreas ? {} : { party: party.id };
  }

  get figures(): Figures {
    this.#figures ??= this.addUp();
    return this.#figures;
  }
  eachFigure(tell: TellFigure): void {
    this.tellFigures(this.cells, tell);
  }

  private addUp(): Figures {
    const sums: Figures = {};
    this.eachFigure((key, figure) => {
      sums[key] = roundSixDecimals((sums[key] ?? 0) + figure);
    });
    return sums;
  }
}

function partyName({ name, trade_name, area }: TurnoverParty, kind: GroupTurnoverSearch['kind']): string {
  const known = (kind === 'purchases' && trade_name.trim()) || name.trim();
  return nameWithoutPlace(known, area.trim());
}

/**
 * The key of a group's column. It has no comma, by which the address parts its sort, though names such as "2,4-D" do.
 */
function groupKey(name: string): string {
  return `g:${capitals(name).replaceAll(',', ';')}`;
}

/** A group's name with its code, such as "Urea (U45)". */
export function groupLabel({ name, code }: Pick<GroupColumn, 'name' | 'code'>): string {
  return code && capitals(code) !== capitals(name) ? `${name} (${code})` : name;
}

/** The choices that the filters offer, whatever is chosen. */
export function groupTurnoverOptions({ groups, parties }: Pick<JoinedTurnover, 'groups' | 'parties'>) {
  const choices = (labels: Iterable<[text: string, label: string]>) =>
    [...new Map([...labels].reverse().map(([text, label]) => [capitals(text), label]))]
      .flatMap(([value, label]) => (value ? { value, label } : []))
      .sort((a, b) => compareText(a.value, b.value));
  return {
    groups: choices(groups.map(group => [group.name, groupLabel(group)])),
    areas: choices(parties.map(areaName).map(area => [area, area])),
    reps: choices(parties.map(({ representative }) => [representative, representative.trim()])),
  };
}
