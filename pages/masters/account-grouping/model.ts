/*
 * Turns accounts into the rows of the grouping grid and back into what is sent for saving, and
 * holds the rules between the two: which rows count as changed, which fit the chosen type and
 * place, and what a typed group name means. Texts are brought into one form when the rows are
 * built, and later comparisons rely on that because they are exact.
 */
import type {
  AccountGroup,
  GroupedAccount,
} from '@zarvo/native-contract/books/account-groups/account-groups';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { singleSpaced } from '@zarvo/values/format';
import { normalizePlace } from '@zarvo/values/ledger-name';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { EditRefusal } from '~/kit/edit-grid/column';
import { distinctNames } from '~/kit/report/report-view';
import { accountName } from '../account-rules';

export interface GroupingRow {
  id: string;
  name: string;
  city: string;
  /**
   * The id of the type, which the type choice is compared with. typeName is for display and is
   * empty if the id isn't among the types.
   */
  type: string;
  typeName: string;
  group: string;
  representative: string;
  area: string;
}

/**
 * What can be edited and compared. Each value must be a property of GroupingRow and the key of its
 * column. A field added here counts as a change at once, but groupedAccount names its fields
 * itself and has to be extended too.
 */
export const groupingFields = [
  { value: 'group', label: 'Group' },
  { value: 'representative', label: 'Representative' },
  { value: 'area', label: 'Area' },
] as const;
export type GroupingField = (typeof groupingFields)[number]['value'];

export function groupingRows(
  accounts: readonly Account[],
  types: readonly { id: string; name: string }[],
): GroupingRow[] {
  const typeNames = new Map(types.map(({ id, name }) => [id, name]));
  // Mapping makes a new array, so sorting leaves the cached accounts in their order. Since a blank
  // area becomes the city here, saving any change to such a row also stores the city as its area.
  return accounts
    .map(account => ({
      id: account.id,
      name: accountName(account),
      city: singleSpaced(account.city),
      type: account.account_type,
      typeName: typeNames.get(account.account_type) ?? '',
      group: singleSpaced(account.account_group),
      representative: normalizePlace(account.representative),
      area: normalizePlace(account.area) || normalizePlace(account.city),
    }))
    .sort((a, b) => compareText(a.name, b.name));
}

export function isSameGrouping(row: GroupingRow, loaded: GroupingRow): boolean {
  return groupingFields.every(({ value }) => row[value] === loaded[value]);
}

interface GroupingChoices {
  type: string;
  place: string;
}

export const matchGroupings = rowMatcher(({ name, city, group, representative, area }: GroupingRow) => [
  name,
  city,
  group,
  representative,
  area,
]);

export function chooseGroupingRows(
  rows: readonly GroupingRow[],
  { type, place }: GroupingChoices,
): readonly GroupingRow[] {
  // An empty choice lets every row through. A row fits a place by its city or its area: one in
  // Guntur with the area TENALI is found under both. The city is normalized here because the row
  // keeps it in its own spelling.
  const town = normalizePlace(place);
  return rows.filter(
    row => (!type || row.type === type) && (!town || normalizePlace(row.city) === town || row.area === town),
  );
}

/** The places that stand in the rows already, to choose from. */
export function knownPlaces(rows: readonly GroupingRow[]): string[] {
  // Areas are normalized already and cities aren't; without this a town could be listed in two
  // spellings.
  return distinctNames(rows.flatMap(({ city, area }) => [normalizePlace(city), area]));
}

export function knownRepresentatives(rows: readonly GroupingRow[]): string[] {
  return distinctNames(rows.map(({ representative }) => representative));
}

/** The listed group that a typed text means: its first letters are enough where no other group has them. */
export function resolveGroupName(text: string, groups: readonly AccountGroup[]): string | EditRefusal {
  const typed = singleSpaced(text);
  // Blank is an answer and not a refusal: it takes the account out of its group.
  if (!typed) return '';
  const start = typed.toLowerCase();
  const names = groups.map(({ name }) => singleSpaced(name));
  // A whole name is looked for before beginnings. Otherwise "sundry" could not choose the group
  // Sundry while Sundry Debtors exists.
  const whole = names.find(name => name.toLowerCase() === start);
  if (whole) return whole;
  const found = names.filter(name => name.toLowerCase().startsWith(start));
  // Two names are enough to decide: none found is refused, one is the answer, and a second makes
  // the text ambiguous.
  const [only, second] = found;
  if (only === undefined)
    return { error: `${typed} is not an account group. Add it under Show A/c groups in 2 A.` };
  if (second === undefined) return only;
  // Four names are listed in full; from five on, the first four and an ellipsis.
  const choice = found.slice(0, 4).join(', ') + (found.length > 4 ? '…' : '');
  return { error: `${typed} could be ${choice}: type more of the group.` };
}

/** What the engine takes for the changed accounts. */
export function groupedAccount({ id, group, representative, area }: GroupingRow): GroupedAccount {
  return { id, account_group: group, representative, area };
}
