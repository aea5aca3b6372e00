/*
 * Builds the columns of the grouping grid. In each, value gives the text of a cell, and in the
 * three that can be edited set turns typed text into a new row. The keys of those three are also
 * property names of the row, by which the screen finds the changed cells.
 */
import type { AccountGroup } from '@zarvo/native-contract/books/account-groups/account-groups';
import { normalizePlace } from '@zarvo/values/ledger-name';
import { type EditGridColumn, isRefusal } from '~/kit/edit-grid/column';
import { type GroupingRow, resolveGroupName } from './model';

const MAX_LENGTH = 60;

export function groupingColumns(
  groups: readonly AccountGroup[],
  withType: boolean,
): EditGridColumn<GroupingRow>[] {
  return [
    { key: 'name', title: 'A/c name', width: 'minmax(16rem, 1.6fr)', value: ({ name }) => name },
    { key: 'city', title: 'City', width: 'minmax(8rem, 0.7fr)', value: ({ city }) => city },
    ...(withType
      ? [
          {
            key: 'type',
            title: 'A/c type',
            width: 'minmax(7.5rem, 10rem)',
            // Left out by the screen once a single type is chosen, as every row would then show
            // the same.
            value: ({ typeName }: GroupingRow) => typeName,
          },
        ]
      : []),
    {
      key: 'group',
      title: 'Group',
      width: 'minmax(9rem, 12rem)',
      edit: 'text',
      maxLength: MAX_LENGTH,
      value: ({ group }) => group,
      // A name that fits no group, or several, returns the refusal in place of a row, so the row
      // keeps its old group. Blank text is accepted and clears the group.
      set: (row, text) => {
        const group = resolveGroupName(text, groups);
        return isRefusal(group) ? group : { ...row, group };
      },
    },
    {
      key: 'representative',
      title: 'Representative',
      width: '11rem',
      edit: 'text',
      maxLength: MAX_LENGTH,
      value: ({ representative }) => representative,
      // Normalized like the loaded rows, so that "mohan" typed over MOHAN isn't a change.
      set: (row, text) => ({ ...row, representative: normalizePlace(text) }),
    },
    {
      key: 'area',
      title: 'Area',
      width: '11rem',
      edit: 'text',
      maxLength: MAX_LENGTH,
      value: ({ area }) => area,
      // An emptied area falls back to the city, as it does on loading: clearing it for an account
      // in Guntur gives GUNTUR.
      set: (row, text) => ({ ...row, area: normalizePlace(text) || normalizePlace(row.city) }),
    },
  ];
}
