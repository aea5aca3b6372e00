/*
 * Edits a list of names, either companies or technical names, as the given kind, columns and
 * source make it. The loaded rows pass through useRowEdits, and the edited rows feed the search,
 * the columns, the counts and the merge dialog. A typed name goes through renameListRow, which can
 * turn a rename into a merge. Saving first asks if there are merges, then hands the steps from
 * nameChanges to onSave as one set, which the caller sends.
 */
import { useNavigate } from '@tanstack/react-router';
import type { TechnicalNameChange } from '@zarvo/native-contract/books/item-names/item-names';
import { capitalised, counted } from '@zarvo/values/format';
import { type ReactNode, useCallback, useMemo, useState } from 'react';
import { normalizeSearchText, rowMatcher } from '~/kit/choose/fuzzy-search';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { useFoundRows } from '~/kit/edit-grid/found-rows';
import { type RowSource, useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { blankZero, formatCount } from '~/kit/figures/formats';
import { AddHint } from '~/kit/keyboard/key-hint';
import { FindField } from '~/kit/report/find-field';
import { SimilarNote } from '~/kit/report/similar-note';
import { keyText } from '~/runtime/keyboard/key-text';
import { MergeNamesDialog } from './merge-names-dialog';
import {
  areIngredientsChanged,
  blankName,
  deletionRefusal,
  type NameKind,
  type NameRow,
  nameChanges,
  nameIdentity,
  renameListRow,
} from './model';
import styles from './named-list.module.css';

interface NamedListEditorProps {
  title: string;
  help: ReactNode;
  kind: NameKind;
  maxWidth: string;
  loaded: readonly NameRow[];
  source: RowSource<NameRow>;
  isPending: boolean;
  error: Error | null;
  /** Columns between the name and its groups. */
  columns?: readonly EditGridColumn<NameRow>[];
  findPlaceholder: string;
  /** What the groups of a name are listed by. */
  groupsFilter: 'company' | 'technical';
  onSave: (changes: TechnicalNameChange[]) => Promise<void>;
}

/**
 * A name is found by its own text or by that of an ingredient.
 */
const matcher = rowMatcher(({ name, ingredients = [] }: NameRow) => [name, ...ingredients]);
/**
 * Shared, so a list without columns of its own does not rebuild the column memo on each render.
 */
const NO_COLUMNS: EditGridColumn<NameRow>[] = [];
const groupCount = blankZero(formatCount);

/** A list of names that groups draw on: renamed, merged and deleted in place, and saved as one set. */
export function NamedListEditor(props: NamedListEditorProps) {
  const { title, kind, loaded, columns: ownColumns = NO_COLUMNS, groupsFilter, isPending } = props;
  const navigate = useNavigate();
  const edits = useRowEdits(loaded, nameIdentity, props.source);
  const { rows, unsaved } = edits;
  const [find, setFind] = useState('');
  const [asking, setAsking] = useState(false);

  // A text that normalises to nothing counts as no search, so the count then shows the total
  // alone.
  const finding = normalizeSearchText(find) !== '';
  const isUnsaved = useCallback(({ id }: NameRow) => unsaved.has(id), [unsaved]);
  const { found, shown, activeKey, onLeave } = useFoundRows({
    rows,
    find,
    matcher,
    isUnsaved,
    keyOf: nameIdentity.rowKey,
    namesOf: ({ name }) => [name],
    focusGrid: edits.focusGrid,
  });
  // Built again when the rows change, because the name column looks for duplicates among them and
  // the merge column reads its target's name there.
  const columns = useMemo(() => nameColumns(rows, kind, ownColumns), [rows, kind, ownColumns]);
  const merging = rows.filter(({ mergeInto }) => mergeInto).length;
  const deleting = rows.filter(({ deleted }) => deleted).length;

  // Runs at once when nothing merges, and otherwise from the dialog, which it closes first.
  const send = () => {
    setAsking(false);
    void edits.save(columns, async ({ kept }) => {
      // The steps come from the rows that save hands over, not from those of this render.
      await props.onSave(nameChanges(kept));
      return `${title} saved.`;
    });
  };
  // A saved row is only marked, so the same key can bring it back and nameChanges can send its
  // deletion. A new row is unknown to the books and is left to the edits. Rows already marked are
  // not refused, so unmarking works.
  const toggleDelete = (row: NameRow) => {
    const refusal = deletionRefusal(rows, row, kind);
    if (refusal) return edits.say(refusal, true);
    edits.say('');
    if (row.saved) edits.change([{ ...row, deleted: !row.deleted }]);
    else edits.toggleDelete(row);
  };
  // A new name, or one without groups, has nothing to list. Unsaved changes stop the step with a
  // message.
  const listGroups = ({ saved }: NameRow) => {
    if (!saved?.groups) return;
    if (edits.changed) {
      edits.say(`Save (${keyText('save')}) or discard the changes before listing the groups.`, true);
    } else void navigate({ to: '/stock/groups', search: { [groupsFilter]: saved.name } });
  };

  // Counts the rows marked for merging or deletion too, as they stay in the list until they are
  // saved.
  const total = counted(rows.length, kind.noun, kind.plural);
  return (
    <>
      <EditGridScreen
        title={title}
        help={props.help}
        maxWidth={props.maxWidth}
        edits={edits}
        onSave={() => (merging ? setAsking(true) : send())}
        choicesLabel={`Find a ${kind.noun}`}
        choices={
          <FindField
            id="names-find"
            placeholder={props.findPlaceholder}
            value={find}
            onFind={setFind}
            onLeave={onLeave}
          />
        }
        error={props.error}
        columns={columns}
        fills
        rows={shown}
        allRows={rows}
        activeKey={activeKey}
        rowKey={nameIdentity.rowKey}
        onRowsChange={after => {
          edits.say('');
          edits.change(after);
        }}
        onAdd={() => {
          // The search is cleared so that the blank row stands in the full list.
          setFind('');
          // A technical name starts with an empty list of ingredients. A company gets none at all,
          // which keeps that field out of its change.
          edits.add(blankName(groupsFilter === 'technical' ? [] : undefined));
        }}
        onToggleDelete={toggleDelete}
        onOpen={listGroups}
        isStruck={({ deleted }) => deleted}
        rowClass={({ mergeInto }) => (mergeInto ? styles.merging : undefined)}
        isChanged={isNameCellChanged}
        loading={isPending}
        emptyText={
          finding ? (
            `No ${kind.noun} matches.`
          ) : (
            <>
              No {kind.plural} yet. <AddHint />
            </>
          )
        }
        count={
          <>
            <SimilarNote things={kind.plural} rows={found} find={find} />
            {finding && `${formatCount(shown.length)} of `}
            {total}
            {merging > 0 && ` · ${formatCount(merging)} to merge`}
            {deleting > 0 && ` · ${formatCount(deleting)} to delete`}
          </>
        }
        changedText="Changed"
        legend={{ add: 'Add', remove: 'Delete / keep' }}
      />
      <MergeNamesDialog
        open={asking}
        kind={kind}
        rows={rows}
        onMerge={send}
        onClose={() => setAsking(false)}
      />
    </>
  );
}

function nameColumns(
  rows: readonly NameRow[],
  kind: NameKind,
  ownColumns: readonly EditGridColumn<NameRow>[],
): EditGridColumn<NameRow>[] {
  return [
    {
      key: 'name',
      title: capitalised(kind.noun),
      width: 'minmax(16rem, 1.4fr)',
      edit: 'text',
      maxLength: kind.longest,
      value: ({ name }) => name,
      // Returns the changed row or an error to show. Typing acme on ACME AGRO, with ACME listed,
      // keeps the name and sets mergeInto to the id of ACME.
      set: (row, text) => renameListRow(rows, row, text, kind),
      cellClass: () => styles.name,
    },
    ...ownColumns,
    {
      key: 'groups',
      title: 'Groups',
      width: '5rem',
      numeric: true,
      // The count is that of the books, so a pending merge does not alter it and a new name has
      // none.
      value: ({ saved }) => groupCount(saved?.groups),
    },
    {
      key: 'mergeInto',
      title: 'Merges into',
      width: '14rem',
      // The target is looked up by id, so the cell follows when the target is itself renamed.
      value: ({ mergeInto }) => (mergeInto ? `→ ${rows.find(({ id }) => id === mergeInto)?.name ?? ''}` : ''),
    },
  ];
}

/**
 * A new row has no saved name, so its name counts as changed once typed, while its other cells do
 * not. The groups column is never marked, as nothing is typed there.
 */
function isNameCellChanged(row: NameRow, column: string): boolean {
  if (column === 'name') return row.name !== row.saved?.name;
  if (!row.saved) return false;
  return column === 'mergeInto'
    ? row.mergeInto !== ''
    : column === 'ingredients' && areIngredientsChanged(row);
}
