import type {
  GroupTurnover,
  TurnoverParty,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { compareText, placeComparison } from '@zarvo/values/text-order';
import type { Figures } from '~/kit/figures/sum-figures';
import {
  buildVariantView,
  linesAt,
  type ReportLine,
  type ReportModelResult,
  reportLineMatcher,
} from '~/kit/report/report-view';
import { nameWithoutPlace } from '~/reports/stock/name-without-place';
import { type GroupTurnoverSearch, groupTurnoverSortKeys } from './route';

export interface GroupColumn {
  /** "g:" and the group's name in capitals. */
  key: string;
  name: string;
  code: string;
}

export interface GroupTurnoverView extends ReportModelResult {
  /** The groups that the lines have, by name. */
  groups: GroupColumn[];
  /** Those among them with a column of their own. */
  columns: GroupColumn[];
}

type Column = ArrayLike<number>;

export interface JoinedTurnover extends Pick<GroupTurnover, 'groups' | 'parties'> {
  cells: readonly [party: Column, group: Column, quantity: Column, converted: Column, amount: Column];
}

/** A large shop has a thousand groups: beyond this, those with the largest turnover have columns. */
const MOST_COLUMNS = 50;

type TurnoverChoices = Pick<
  GroupTurnoverSearch,
  'kind' | 'unit' | 'groups' | 'rep' | 'area' | 'view' | 'q' | 'sort'
>;

export function buildGroupTurnoverView(
  { groups, parties, cells }: JoinedTurnover,
  choices: TurnoverChoices,
): GroupTurnoverView {
  const { unit, view, q, sort } = choices;
  const passes = (names: readonly string[], name: string) => !names.length || names.includes(capitals(name));
  const keys = groups.map(({ name }) => (name && passes(choices.groups, name) ? groupKey(name) : ''));
  const [partyOf, groupOf, units, converted, amounts] = cells;
  const quantities = unit === 'kg' ? converted : units;
  const sum = (found: readonly TurnoverLine[]) => {
    const sums: Figures = { turnover: 0 };
    for (const line of found) {
      for (const cell of line.cells) {
        const key = keys[groupOf[cell] ?? 0] ?? '';
        sums[key] = roundSixDecimals((sums[key] ?? 0) + (quantities[cell] ?? 0));
        sums.turnover = roundSixDecimals((sums.turnover ?? 0) + (amounts[cell] ?? 0));
      }
    }
    return sums;
  };
  const linesById = new Map<string, TurnoverLine>();
  const lineOf = parties.map(party => {
    if (!passes(choices.area, party.area) || !passes(choices.rep, party.representative)) return undefined;
    const id = view === 'summary' ? `area:${capitals(party.area)}` : partyKey(party);
    const line = linesById.get(id) ?? new TurnoverLine(id, party, choices, sum);
    linesById.set(id, line);
    return line;
  });
  const turnover = new Map<number, number>();
  for (let cell = 0; cell < partyOf.length; cell += 1) {
    const line = lineOf[partyOf[cell] ?? 0];
    const group = groupOf[cell] ?? 0;
    if (!line || !keys[group]) continue;
    line.cells.push(cell);
    turnover.set(group, (turnover.get(group) ?? 0) + (amounts[cell] ?? 0));
  }

  const met = [...turnover].sort(([, a], [, b]) => Math.abs(b) - Math.abs(a)).map(([group]) => group);
  const columnsOf = (places: readonly number[]) =>
    places
      .flatMap(place => {
        const group = groups[place];
        return group ? { key: groupKey(group.name), name: group.name, code: group.code || group.name } : [];
      })
      .sort((a, b) => compareText(a.name, b.name) || compareText(a.code, b.code));
  const columns = columnsOf(met.slice(0, MOST_COLUMNS));
  const figureKeys = ['turnover', ...columns.map(({ key }) => key)];
  const lines = inOrder([...linesById.values()].filter(line => line.cells.length));
  const result = buildVariantView(q ? lines.filter(reportLineMatcher(q)) : lines, {
    sort,
    sortKeys: [...groupTurnoverSortKeys, ...figureKeys],
    figureKeys,
    sumKeys: figureKeys,
    sum,
    group:
      view === 'summary'
        ? undefined
        : {
            of: line => capitals(line.text.area ?? ''),
            label: value => value || '* No area',
            sort: [],
          },
  });
  return { ...result, groups: columnsOf(met), columns };
}

/** By area, then by name. */
function inOrder(lines: readonly TurnoverLine[]): TurnoverLine[] {
  const byArea = placeComparison(lines.map(({ text }) => text.area ?? ''));
  const byName = placeComparison(lines.map(({ name }) => name));
  const places = Uint32Array.from(lines.keys());
  return linesAt(
    lines,
    places.sort((a, b) => byArea(a, b) || byName(a, b)),
  );
}

/** A party, or an area. It adds up its figures when they are asked for: few of 10,000 parties are ever in view. */
class TurnoverLine implements ReportLine {
  readonly kind = 'line';
  readonly item = '';
  readonly name: string;
  readonly text: Readonly<Record<string, string>>;
  /** Places of its cells. */
  readonly cells: number[] = [];
  #figures: Figures | undefined;

  constructor(
    readonly id: string,
    party: TurnoverParty,
    { kind, view }: TurnoverChoices,
    private readonly sum: (lines: readonly TurnoverLine[]) => Figures,
  ) {
    const area = party.area.trim();
    const ofAreas = view === 'summary';
    this.name = ofAreas ? area || '* No area' : partyName(party, kind);
    this.text = { area, ...(!ofAreas && { partyId: party.id, rep: party.representative.trim() }) };
  }

  get figures(): Figures {
    this.#figures ??= this.sum([this]);
    return this.#figures;
  }
}

function partyName({ name, trade_name, area }: TurnoverParty, kind: GroupTurnoverSearch['kind']): string {
  const known = (kind === 'purchases' && trade_name.trim()) || name.trim();
  return nameWithoutPlace(known, area.trim());
}

function partyKey({ id, name, area }: TurnoverParty): string {
  return id || `name:${capitals(name)}:${capitals(area)}`;
}

function groupKey(name: string): string {
  return `g:${capitals(name)}`;
}

function capitals(text: string): string {
  return text.trim().toUpperCase();
}

/** "Urea (U45)" */
export function groupLabel({ name, code }: Pick<GroupColumn, 'name' | 'code'>): string {
  return code && capitals(code) !== capitals(name) ? `${name} (${code})` : name;
}

/** The parts of a period as one; a party may then have several cells of a group. */
export function joinTurnovers(parts: readonly GroupTurnover[]): JoinedTurnover {
  const groups = new Map<string, number>();
  const parties = new Map<string, number>();
  const joined: Pick<GroupTurnover, 'groups' | 'parties'> = { groups: [], parties: [] };
  const count = parts.reduce((sum, { cells }) => sum + cells[0].length, 0);
  const column = () => new Float64Array(count);
  const cells = [column(), column(), column(), column(), column()] as const;
  let filled = 0;
  for (const part of parts) {
    const partyPlaces = part.parties.map(party => placeIn(parties, partyKey(party), joined.parties, party));
    const groupPlaces = part.groups.map(group => placeIn(groups, group.name, joined.groups, group));
    const [partyOf, groupOf, ...figures] = part.cells;
    for (let cell = 0; cell < partyOf.length; cell += 1) {
      cells[0][filled + cell] = partyPlaces[partyOf[cell] ?? 0] ?? 0;
      cells[1][filled + cell] = groupPlaces[groupOf[cell] ?? 0] ?? 0;
    }
    for (const [place, list] of figures.entries()) cells[place + 2]?.set(list, filled);
    filled += partyOf.length;
  }
  return { ...joined, cells };
}

function placeIn<Entry>(places: Map<string, number>, key: string, list: Entry[], entry: Entry): number {
  const place = places.get(key) ?? list.push(entry) - 1;
  places.set(key, place);
  return place;
}

/** What the filters offer, whatever is chosen. */
export function groupTurnoverOptions({ groups, parties }: Pick<GroupTurnover, 'groups' | 'parties'>) {
  const choices = (labels: Iterable<[text: string, label: string]>) =>
    [...new Map([...labels].reverse().map(([text, label]) => [capitals(text), label]))]
      .flatMap(([value, label]) => (value ? { value, label } : []))
      .sort((a, b) => compareText(a.value, b.value));
  return {
    groups: choices(groups.map(group => [group.name, groupLabel(group)])),
    areas: choices(parties.map(({ area }) => [area, area.trim()])),
    reps: choices(parties.map(({ representative }) => [representative, representative.trim()])),
  };
}
