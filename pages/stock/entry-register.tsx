import { type ReactNode, useRef, useState } from 'react';
import { ToolButton } from '~/kit/document/tool-button';
import type { FieldErrors } from '~/kit/fields/field-control';
import { askedDoubts } from '~/kit/form/doubts';
import type { AskFirst } from '~/kit/form/entry-form';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { whenEditsMayGo } from '~/kit/question/unsaved-edits';
import { isGroupRow, type ListLine } from '~/kit/report/report-view';
import { StockVariantScreen, type StockVariantScreenProps } from '~/kit/report/stock-variant-screen';
import { toast } from '~/kit/toast/toast';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { OutsideYear } from '~/stores/outside-year';
import { EntryLine } from './entry-line';

/** How the entries of one kind are typed, changed and deleted. */
export interface EntryWork<Entry> {
  /** Makes a new entry; missing where none can be added now. */
  blank?: (() => Entry) | undefined;
  addLabel: string;
  /** What the line of an entry is called. */
  titleOf: (entry: Entry) => string;
  /** `opened` is the entry as it was when its line was opened. */
  fields: (entry: Entry, change: (changes: Partial<Entry>) => void, opened: Entry) => ReactNode;
  canSave?: (entry: Entry) => boolean;
  /**
   * Saves the entry; a new one has no id before. The books change what differs from `known`, the saved entry as the
   * list has it. What this throws stands under the line.
   */
  save: (entry: Entry, known: Entry) => Promise<SavedEntry<Entry>>;
  /** Doubts that only the books can tell of what is typed, by the names of its fields. */
  askDoubts?: (entry: Entry) => Promise<FieldErrors>;
  savedText: string;
  /** What is said in place of `savedText` where the list doesn't show the saved entry; empty where it does. */
  savedOutside?: (entry: Entry) => string;
  /** Why an entry has to stay; empty for one that may go. */
  keptBecause?: (entry: Entry) => string;
  deleteQuestion: (entry: Entry) => string;
  remove: (entry: Entry) => Promise<unknown>;
  removedText: (entry: Entry) => string;
}

interface SavedEntry<Entry> {
  id: string;
  /** What a changed entry was until now: the list may not have heard of somebody else's save yet. */
  before?: Entry;
}

type ShellProps<Entry extends ListLine> = Omit<
  StockVariantScreenProps<Entry>,
  'above' | 'gridRef' | 'onOpen' | 'openLabel' | 'markable' | 'sortKeys'
>;

interface EntryRegisterProps<Entry extends ListLine> extends ShellProps<Entry> {
  work: EntryWork<Entry>;
  /** The item that all the entries are of, where it isn't among their fields. */
  item?: string;
}

interface OpenLine<Entry> {
  kind: 'entry' | 'deletion';
  entry: Entry;
  /** The entry as it was when the line was opened. */
  opened: Entry;
}

const NONE: readonly string[] = [];
/** The choices of the address that the open line is about: it goes with the list of this item. */
const ITEM = ['view', 'product'];

/** Stock that is moved by hand: the list of a period's entries, with a line above it for a new or changed one. */
export function EntryRegister<Entry extends ListLine>(props: EntryRegisterProps<Entry>) {
  const { work, view, item = '', keys, actions, legend = [], ...shell } = props;
  const readOnly = isReadOnlyRuntime(useRuntime());
  const grid = useRef<HTMLDivElement>(null);
  const current = useRef<Entry>(undefined);
  const [line, setLine] = useState<OpenLine<Entry> | null>(null);
  const [shownItem, setShownItem] = useState(item);
  if (item !== shownItem) {
    // The line closes when another item is chosen: it would be saved for the one before, with the name of this one
    // above it.
    setShownItem(item);
    setLine(null);
  }

  const open = (kind: OpenLine<Entry>['kind'], entry: Entry) =>
    whenEditsMayGo(() => setLine({ kind, entry, opened: entry }));
  const add = () => {
    if (work.blank) open('entry', work.blank());
  };
  const askToDelete = () => {
    const entry = current.current;
    if (!entry) return;
    const reason = work.keptBecause?.(entry);
    if (reason) toast.error(reason);
    else open('deletion', entry);
  };
  const close = () => {
    setLine(null);
    grid.current?.focus({ preventScroll: true });
  };
  const finish = async (
    { kind, entry, opened }: OpenLine<Entry>,
    withOwnChanges: WithOwnChanges,
    askFirst: AskFirst,
  ) => {
    if (kind === 'deletion') await work.remove(entry);
    else {
      const { askDoubts } = work;
      if (askDoubts) askFirst(await askedDoubts(() => askDoubts(entry), {}));
      // The rest of the entry may have been changed by somebody else meanwhile.
      const known = view.lines.find(({ id }) => id === entry.id) ?? opened;
      const typed = withOwnChanges(known, entry, opened);
      const { id: at, before } = await work.save(typed, known);
      // The form notes what the save has replaced, and tells the user.
      if (before) withOwnChanges(before, typed, known);
      // The cursor goes to the saved entry, which the next key is about.
      await props.patch({ at });
    }
    const savedText = () => work.savedOutside?.(entry) || work.savedText;
    toast.success(kind === 'deletion' ? work.removedText(entry) : savedText());
    close();
  };

  const canAdd = !readOnly && work.blank !== undefined;
  const change = (changes: Partial<Entry>) =>
    setLine(before => before && { ...before, entry: { ...before.entry, ...changes } });
  const isDeletion = line?.kind === 'deletion';
  return (
    <StockVariantScreen
      {...shell}
      view={view}
      sortKeys={NONE}
      markable={false}
      gridRef={grid}
      actions={
        <>
          {canAdd && <ToolButton job="new" label={work.addLabel} disabled={line !== null} onClick={add} />}
          {actions}
        </>
      }
      keys={{
        ...keys,
        ...(canAdd && { new: { run: add, label: work.addLabel, enabled: !line } }),
        ...(!readOnly && {
          delete: { run: askToDelete, when: focusWhen.list, enabled: !line && view.lines.length > 0 },
        }),
      }}
      legend={line ? ['next', ...legend] : legend}
      openLabel="Change"
      onOpen={readOnly ? undefined : row => !isGroupRow(row) && open('entry', row)}
      onActiveChange={row => {
        current.current = row;
        props.onActiveChange?.(row);
      }}
      above={
        line && (
          <>
            <OutsideYear isEntry />
            <EntryLine
              key={`${line.kind} ${line.entry.id}`}
              title={isDeletion ? work.deleteQuestion(line.entry) : work.titleOf(line.entry)}
              asks={isDeletion}
              saveLabel={isDeletion ? 'Delete' : 'Save'}
              savingLabel={isDeletion ? 'Deleting…' : 'Saving…'}
              cancelLabel={isDeletion ? 'Keep' : 'Back'}
              canSave={isDeletion || (work.canSave?.(line.entry) ?? true)}
              onSave={(...given) => finish(line, ...given)}
              values={line.entry}
              choices={item ? ITEM : NONE}
              onClose={close}
            >
              {!isDeletion && work.fields(line.entry, change, line.opened)}
            </EntryLine>
          </>
        )
      }
    />
  );
}
