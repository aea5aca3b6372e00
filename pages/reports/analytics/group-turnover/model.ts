import type {
  GroupTurnover,
  TurnoverParty,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import type { Figures } from '~/kit/figures/sum-figures';
import {
  buildVariantView,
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

/** A large shop has a thousand groups: beyond this, those with the largest turnover have columns. */
const MOST_COLUMNS = 50;

type TurnoverChoices = Pick<
  GroupTurnoverSearch,
  'kind' | 'unit' | 'groups' | 'rep' | 'area' | 'view' | 'q' | 'sort'
>;

export function buildGroupTurnoverView(
  { groups, parties, cells }: GroupTurnover,
  choices: TurnoverChoices,
): GroupTurnoverView {
  const { unit, view, q, sort } = choices;
  const passes = (names: readonly string[], name: string) => !names.length || names.includes(capitals(name));
  const keys = groups.map(({ name }) => (name && passes(choices.groups, name) ? groupKey(name) : ''));
  const shown = parties.map(
    party => passes(choices.area, party.area) && passes(choices.rep, party.representative),
  );
  const turnover = new Map<number, number>();
  const found = new Map<string, ReportLine & { figures: Figures }>();
  for (const [place, group, quantity, converted, amount] of cells) {
    const party = parties[place];
    const key = keys[group];
    if (!party || !key || !shown[place]) continue;
    const id = view === 'summary' ? `area:${capitals(party.area)}` : partyKey(party);
    const line = found.get(id) ?? turnoverLine(id, party, choices);
    found.set(id, line);
    const { figures } = line;
    figures[key] = roundSixDecimals((figures[key] ?? 0) + (unit === 'kg' ? converted : quantity));
    figures.turnover = roundSixDecimals((figures.turnover ?? 0) + amount);
    turnover.set(group, (turnover.get(group) ?? 0) + amount);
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
  const lines = [...found.values()];
  const result = buildVariantView(q ? lines.filter(reportLineMatcher(q)) : lines, {
    sort,
    sortKeys: [...groupTurnoverSortKeys, ...figureKeys],
    figureKeys,
    sumKeys: figureKeys,
    fallback: (a, b) => compareText(a.text.area ?? '', b.text.area ?? '') || compareText(a.name, b.name),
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

function turnoverLine(
  id: string,
  party: TurnoverParty,
  { kind, view }: TurnoverChoices,
): ReportLine & { figures: Figures } {
  const area = party.area.trim();
  const ofAreas = view === 'summary';
  return {
    kind: 'line',
    id,
    item: '',
    name: ofAreas ? area || '* No area' : partyName(party, kind),
    text: { area, ...(!ofAreas && { partyId: party.id, rep: party.representative.trim() }) },
    figures: {},
  };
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

/** What the filters offer, whatever is chosen. */
export function groupTurnoverOptions({ groups, parties }: GroupTurnover) {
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
