/*
 * Shows the item masters in one editable grid that can be searched, saved and left for an item's
 * group. The queried items become rows, useRowEdits lays the unsaved edits over them, and the
 * deferred search picks which edited rows are shown; saving goes through all edited rows, so a
 * changed row that the search hides is still saved. Two pieces of state steer the cursor: wanted
 * asks the grid to go to an item, while current is where the grid says it stands. Once search and
 * cursor rest, both go into the address, from which the screen takes its starting values.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate, useRouter } from '@tanstack/react-router';
import { type StockItem, saveItem } from '@zarvo/native-contract/books/items/items';
import { counted } from '@zarvo/values/format';
import { useDeferredValue, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { bestMatch } from '~/kit/choose/best-match';
import { ToolButton } from '~/kit/document/tool-button';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { saveEach } from '~/kit/edit-grid/save-each';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { formatCount } from '~/kit/figures/formats';
import type { FocusRule } from '~/kit/keyboard/focus-rules';
import { AddHint } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { FindField } from '~/kit/report/find-field';
import { useSearchPatch } from '~/kit/report/report-search';
import { SimilarNote } from '~/kit/report/similar-note';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { rememberRegister } from '~/runtime/navigation/register-return';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { AlternativesDialog } from '../alternatives-dialog';
import { itemMastersQuery, readItemsOf, showItems } from '../stock-queries';
import { itemCardColumns, itemColumns } from './columns';
import { checkItemRow, isCellChanged, itemRowIdentity, itemRows, itemSaveBody, matchItems } from './model';
import { parseStockItemsSearch, AppStockItemsRoute as Route } from './route';

/**
 * One shared array, because a fresh one on each render would change what loaded depends on and
 * rebuild the rows for as long as the query has no data.
 */
const NO_ITEMS: StockItem[] = [];

/** How many columns stay in sight: the code and the name. */
const PINNED = 2;
/**
 * The column in which the cursor begins: letters typed on a name search, while those typed on a code would write it.
 */
const NAME_COLUMN = 1;

/** How long the cursor rests before the address follows it: keys come faster than a browser takes addresses. */
const REST_MS = 250;

/** The screen's keys apply in the grid, unless a cell is edited, which has them all. */
const inGrid: FocusRule = ({ list, editing }) => list && !editing;

/** Every item in one grid, to type over its code and prices. */
export function Screen() {
  // Gives only the starting values: typed and wanted copy them into state, so a later change of
  // the address moves neither.
  const search = Route.useSearch();
  const [typed, setTyped] = useState(search.q);
  // Matching runs on q, which may lag behind the field while keys come fast; typed !== q tells the
  // field that its results are still awaited.
  const q = useDeferredValue(typed);
  const patch = useSearchPatch(parseStockItemsSearch);
  const navigate = useNavigate();
  const router = useRouter();
  const phone = usePhoneLayout();
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { data: items = NO_ITEMS, error, isPending } = useQuery(itemMastersQuery);
  const find = useRef<HTMLInputElement>(null);

  const loaded = useMemo(() => itemRows(items), [items]);
  // Null means that there is no search and all rows show, while an empty array means that nothing
  // matched. Matching reads the loaded items and not the edited rows, so a row does not drop out
  // of the results while a new code is typed on it.
  const found = useMemo(
    () => (q.trim() ? loaded.map(({ item }) => item).filter(matchItems(q)) : null),
    [loaded, q],
  );
  const edits = useRowEdits(loaded, itemRowIdentity, {
    queryKey: itemMastersQuery.queryKey,
    // Items are read again by group, so the ids are first turned into groups through the items at
    // hand.
    readNewest: async ids => {
      const changed = items.filter(({ id }) => ids.has(id));
      return itemRows(await readItemsOf(changed.map(({ group }) => group)));
    },
    // Lays what was sent over the item it was sent for, so fields that the body lacks keep their
    // loaded values.
    showSaved: rows => showItems(rows.map(row => ({ ...row.item, ...itemSaveBody(row) }))),
  });
  // Keeps the order of found but takes each row from the edits, so unsaved values show. An id that
  // the edits no longer hold gives an empty array, which flatMap drops.
  const shown = useMemo(() => {
    if (!found) return edits.rows;
    const rows = new Map(edits.rows.map(row => [row.item.id, row]));
    return found.flatMap(({ id }) => rows.get(id) ?? []);
  }, [found, edits.rows]);

  // The item under the cursor as the grid last reported it; undefined while no row is active.
  const [current, setCurrent] = useState<StockItem>();
  /** The item that the grid is sent to. */
  const [wanted, setWanted] = useState(search.at);
  // Kept apart from current, so the alternatives dialog holds on to its item even if the cursor
  // moves.
  const [replaced, setReplaced] = useState<StockItem | null>(null);
  // The key joins both parts, so a change of either begins the wait again. With no current item
  // nothing is written, and the address keeps what it had.
  useWhenResting(`${q} ${current?.id}`, () => {
    if (current) void patch({ q, at: current.id });
  });

  // A new search gives up the earlier target; the next one is chosen when the search field is
  // left.
  const searchFor = (text: string) => {
    setWanted('');
    setTyped(text);
  };
  const openSearch = () => {
    find.current?.focus();
    find.current?.select();
  };
  // The typed letter replaces the former search. flushSync renders it before the focus moves, so
  // the field already holds the letter when the next key arrives.
  const typeIntoSearch = (character: string) => {
    flushSync(() => searchFor(character));
    find.current?.focus();
  };
  // An item that the search hides is not among the grid's rows, so the search is cleared for it;
  // an item that is shown leaves the search as it stands.
  const goTo = (id: string) => {
    setReplaced(null);
    setWanted(id);
    if (!shown.some(({ item }) => item.id === id)) setTyped('');
  };

  // Goes to a group, or to the form for one when the id is 'new'. Unsaved edits stop it with a
  // message; without an item, the address is left as it is.
  const openGroup = async (groupId: string, item?: StockItem) => {
    if (edits.changed) {
      return edits.say(
        `Save (${keyText('save')}) or discard the changed prices before opening a group.`,
        true,
      );
    }
    // Awaited before leaving, because the resting write may still be pending: a key pressed 100 ms
    // after the cursor moved would otherwise leave the former item in the address.
    if (item) {
      // The way back from the opened screen leads to this item.
      await patch({ q, at: item.id });
      rememberRegister(router, groupId);
    }
    await navigate({
      to: '/stock/groups/$groupId',
      params: { groupId },
      search: item ? { item: item.id } : {},
    });
  };
  const openCurrent = () => {
    if (current?.group) void openGroup(current.group, current);
  };
  const openNew = () => void openGroup('new');
  const openAlternatives = () => setReplaced(current ?? null);

  // Checks the changed rows first, and the first problem found ends the save before anything is
  // sent.
  const save = () => {
    if (readOnly) return;
    const changed = edits.rows.filter(({ item }) => edits.unsaved.has(item.id));
    const problem = changed.map(checkItemRow).find(Boolean);
    if (problem) return edits.say(problem, true);
    void edits.save(itemColumns, ({ unsaved }) => {
      edits.say(`Saving ${counted(unsaved.length, 'item')}…`);
      return saveEach(unsaved, {
        identity: itemRowIdentity,
        // Each unsaved item is a request of its own, with its id as a parameter and its values in
        // the body.
        save: row => callBooks(saveItem, { parameters: { id: row.item.id }, body: itemSaveBody(row) }),
        savedText: 'Changes saved.',
      });
    });
  };

  const onItem = { when: inGrid, enabled: current !== undefined };
  // Unlike the other keys, new also works outside the grid as long as no cell is edited; a
  // read-only runtime does not get it.
  useScreenKeys({
    details: { run: openCurrent, label: 'Group', ...onItem },
    alternatives: { run: openAlternatives, label: 'Alternatives', ...onItem },
    list: { run: openSearch, label: 'Search', when: inGrid },
    new: readOnly ? undefined : { run: openNew, label: 'New group', when: ({ editing }) => !editing },
  });

  return (
    <>
      <EditGridScreen
        title="Items"
        help={<Help />}
        edits={edits}
        onSave={save}
        saveLabel="Save changes"
        discardedText="Changes discarded."
        actions={
          <>
            {current && (
              <>
                <ToolButton job="alternatives" label="Alternatives" onClick={openAlternatives} />
                <ToolButton job="details" label="Group" onClick={openCurrent} />
              </>
            )}
            {!readOnly && <ToolButton job="new" label="New group" onClick={openNew} />}
          </>
        }
        choicesLabel="Find items"
        choices={
          <FindField
            id="items-find"
            inputRef={find}
            label="Search items"
            width="30rem"
            placeholder={`Name, code, company, technical name… (${keyText('list')})`}
            value={typed}
            onFind={searchFor}
            isAwaited={typed !== q}
            onLeave={() => {
              // Leaving the search sends the grid to the best match by code or name. Without a
              // search found is null, so no match is worked out and no target is set.
              const best = found?.[bestMatch(found, q, ({ name, sku }) => [sku, name])];
              setWanted(best?.id ?? '');
              edits.focusGrid();
            }}
          />
        }
        error={error}
        loading={isPending}
        columns={phone ? itemCardColumns : itemColumns}
        pinned={PINNED}
        fills
        rows={shown}
        allRows={edits.rows}
        rowKey={itemRowIdentity.rowKey}
        onRowsChange={after => {
          // The message of an earlier save or refusal goes as soon as something else is edited.
          edits.say('');
          edits.change(after);
        }}
        isChanged={isCellChanged}
        onOpen={openCurrent}
        onType={typeIntoSearch}
        startColumn={NAME_COLUMN}
        startKey={q}
        activeKey={wanted}
        onActiveChange={row => {
          // The target is dropped once the cursor stands on another row, so it cannot call the
          // cursor back. A report of no row leaves the target standing, as when the items have yet
          // to load.
          setCurrent(row?.item);
          if (row && row.item.id !== wanted) setWanted('');
        }}
        emptyText={
          loaded.length > 0 ? (
            'No item matches. Change the search.'
          ) : (
            <>
              No items yet. <AddHint />
            </>
          )
        }
        count={
          <>
            <SimilarNote things="items" rows={found ?? NO_ITEMS} find={q} />
            {counted(shown.length, 'item')}
          </>
        }
        changedText={`${formatCount(edits.unsaved.size)} changed`}
      />
      <AlternativesDialog
        item={replaced?.id ?? ''}
        name={replaced?.name ?? ''}
        technicalName={replaced?.technical_name ?? ''}
        chooseLabel="go to it"
        onChoose={({ id }) => goTo(id)}
        onClose={() => setReplaced(null)}
      />
    </>
  );
}

/** Acts once the value has stayed the same for a moment. */
function useWhenResting(value: string, act: () => void): void {
  // The effect runs again only for another value, but the event reads the q and current of the
  // latest render.
  const actOnLatest = useEffectEvent(act);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each other value begins the wait anew.
  useEffect(() => {
    // Each change clears the timer before it, so keys that come 100 ms apart cause one write, 250
    // ms after the last. Unmounting clears it too.
    const rest = setTimeout(() => actOnLatest(), REST_MS);
    return () => clearTimeout(rest);
  }, [value]);
}

function Help() {
  return (
    <>
      <p>
        Every item: a group in one packing, as bills list it. Move with the arrow keys, type a new code or
        price and press Enter to go to the next field; {keyText('save')} saves every changed item at once. A
        sale price cannot be above the MRP.
      </p>
      <p>
        What a group's packings share — company, technical name, GST rate, HSN and category — belongs to the
        group and shows here read-only. {keyText('details')} (or Enter on the item's name) opens its group
        with all its packings, where it changes for every packing at once. {keyText('new')} adds a group with
        its packings. A new packing of a group is added in the group. {keyText('alternatives')} lists the
        item's alternatives: its other packings, groups of the same technical name, and those with the same
        active ingredients. Opening stock is entered in Opening Stock (3 G).
      </p>
    </>
  );
}
