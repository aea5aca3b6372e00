import { useQuery } from '@tanstack/react-query';
import { type AnyRouter, useRouter } from '@tanstack/react-router';
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { counted, formatMoney } from '@zarvo/values/format';
import { type RefObject, useId, useRef, useState } from 'react';
import { keepInView } from '~/kit/choose/keep-in-view';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { formatCount } from '~/kit/figures/formats';
import { useChoosingPress } from '~/kit/grid/choosing-press';
import { useListKeys } from '~/kit/grid/list-keys';
import { PhoneLine } from '~/kit/grid/phone/phone-line';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { classNames } from '~/kit/theme/class-names';
import { usePhoneLayout, useTouchMode } from '~/runtime/appearance/input-mode';
import { errorMessage } from '~/runtime/books/api-error';
import { type EntryDraftFamily, entryDraftsApi } from '~/runtime/drafts/entry-drafts-api';
import { keyText } from '~/runtime/keyboard/key-text';
import styles from './draft-switcher.module.css';
import { draftFamilyWords, draftTime, draftTitle } from './draft-texts';
import { draftPlace, openDraft, useDraftPresence, useThisDevice } from './open-draft';
import { SWITCHER_KEY } from './use-host-draft';

interface DraftSwitcherProps {
  family: EntryDraftFamily;
  /** The draft on the screen. */
  current: string | undefined;
  /** The screen edits a saved document. */
  edit: boolean;
  onNew: () => void;
}

const REFRESH_MS = 60_000;
const PAGE_ROWS = 10;
const NEW_ENTRY = 'new';
type SwitcherRow = ListedEntryDraft | typeof NEW_ENTRY;

/** Leads from one unfinished entry to another of its kind; the one on the screen stays in Drafts. */
export function DraftSwitcher({ family, current, edit, onNew }: DraftSwitcherProps) {
  const router: AnyRouter = useRouter();
  const grid = useRef<HTMLDivElement>(null);
  const [state, setState] = useState<'closed' | 'open' | 'chosen'>('closed');
  const isOpen = state === 'open';
  const { data, error, refetch } = useQuery({
    queryKey: SWITCHER_KEY,
    queryFn: asking => entryDraftsApi.list({ asking }),
    staleTime: 0,
    refetchOnWindowFocus: 'always',
    refetchInterval: isOpen ? false : REFRESH_MS,
  });
  const others = data?.filter(draft => draft.family === family && draft.id !== current) ?? [];
  const rows: SwitcherRow[] = edit ? others : [NEW_ENTRY, ...others];

  const open = () => {
    setState('open');
    void refetch();
  };
  useScreenKeys({
    drafts: {
      run: open,
      label: others.length ? `Drafts (${formatCount(others.length)})` : 'Drafts',
      enabled: rows.length > 0,
    },
  });
  const choose = (row: SwitcherRow) => {
    setState('chosen');
    if (row === NEW_ENTRY) onNew();
    else void openDraft(row, router);
  };

  const touch = useTouchMode();
  const words = draftFamilyWords[family];
  return (
    <Dialog open={isOpen} onOpenChange={next => setState(next ? 'open' : 'closed')}>
      <DialogContent
        className={styles.dialog ?? ''}
        initialFocus={grid}
        finalFocus={state === 'chosen' ? startOfEntry : true}
      >
        <DialogHeader>
          <DialogTitle>Drafts: {words}</DialogTitle>
        </DialogHeader>
        {error && (
          <p role="alert" className={styles.sentence}>
            {errorMessage(error)}
          </p>
        )}
        <DraftRows label={`Drafts of ${words}`} rows={rows} gridRef={grid} onChoose={choose} />
        {data && !others.length && <p className={styles.sentence}>No other drafts of {words}.</p>}
        <p className={styles.keys}>
          {touch
            ? 'A tap switches to a draft. The entry on screen stays in Drafts.'
            : `${keyText('move')} move, ${keyText('open')} switches to it, ${keyText('stopEdit')} goes back. The entry on screen stays in Drafts; 1 Z lists every draft.`}
        </p>
      </DialogContent>
    </Dialog>
  );
}

interface DraftRowsProps {
  label: string;
  rows: readonly SwitcherRow[];
  gridRef: RefObject<HTMLDivElement | null>;
  onChoose: (row: SwitcherRow) => void;
}

function DraftRows({ label, rows, gridRef, onChoose }: DraftRowsProps) {
  const id = useId();
  const presence = useDraftPresence();
  const list = useListKeys({ rows, rowKey, onOpen: onChoose });
  const device = useThisDevice();
  const placeOf = (row: SwitcherRow) => (row === NEW_ENTRY ? '' : draftPlace(row, presence, device));
  const someElsewhere = rows.some(placeOf);
  const phone = usePhoneLayout();
  const chosenBy = useChoosingPress();

  return (
    <div className={styles.box}>
      <div className={phone ? undefined : classNames(styles.table, someElsewhere && styles.withPlace)}>
        {!phone && (
          <div aria-hidden="true" className={classNames(styles.row, styles.titles)}>
            <span>Changed</span>
            <span>Entry</span>
            <span>No.</span>
            <span>Party / account</span>
            <span className={styles.figure}>Lines</span>
            <span className={styles.figure}>Amount</span>
            {someElsewhere && <span>Open in</span>}
          </div>
        )}
        <div
          ref={gridRef}
          role="grid"
          tabIndex={0}
          aria-label={label}
          aria-readonly
          aria-activedescendant={list.index < 0 ? undefined : `${id}-${list.index}`}
          className={styles.rows}
          onKeyDown={event => list.handleKey(event, PAGE_ROWS)}
        >
          {rows.map((row, index) => (
            <div
              key={rowKey(row)}
              ref={index === list.index ? keepInView : null}
              id={`${id}-${index}`}
              role="row"
              onMouseDown={() => list.move(index)}
              {...chosenBy(() => onChoose(row))}
              aria-selected={index === list.index}
              className={classNames(styles.row, phone && styles.phoneRow)}
            >
              {row === NEW_ENTRY ? (
                <span role="gridcell" className={styles.newEntry}>
                  New entry <span className={styles.muted}>(this one stays in Drafts)</span>
                </span>
              ) : phone ? (
                <PhoneDraft draft={row} place={placeOf(row)} />
              ) : (
                <DraftCells draft={row} place={placeOf(row)} />
              )}
            </div>
          ))}
        </div>
      </div>
    </div>
  );
}

function PhoneDraft({ draft, place }: { draft: ListedEntryDraft; place: string }) {
  const { updated, number, party, lines, amount } = draft;
  return (
    <div role="gridcell">
      <PhoneLine
        name={party || draftTitle(draft)}
        figure={formatMoney(amount)}
        details={[party && draftTitle(draft), number, counted(lines, 'line'), draftTime(updated), place]}
      />
    </div>
  );
}

function DraftCells({ draft, place }: { draft: ListedEntryDraft; place: string }) {
  const { updated, number, party, lines, amount } = draft;
  return (
    <>
      <span role="gridcell">{draftTime(updated)}</span>
      <span role="gridcell">{draftTitle(draft)}</span>
      <span role="gridcell">{number}</span>
      <span role="gridcell" className={party ? undefined : styles.muted}>
        {party || '—'}
      </span>
      <span role="gridcell" className={styles.figure}>
        {formatCount(lines)}
      </span>
      <span role="gridcell" className={styles.figure}>
        {formatMoney(amount)}
      </span>
      {place && <span role="gridcell">{place}</span>}
    </>
  );
}

/** Where the entry that was chosen begins. */
function startOfEntry(): HTMLElement | null {
  focusMainStart();
  return document.activeElement instanceof HTMLElement ? document.activeElement : null;
}

function rowKey(row: SwitcherRow): string {
  return row === NEW_ENTRY ? NEW_ENTRY : row.id;
}
