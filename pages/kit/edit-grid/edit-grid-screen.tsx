import { type ReactNode, useRef } from 'react';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { ToolButton } from '../document/tool-button';
import { toolbarButtonClass } from '../document/toolbar-button';
import { formKeyDownWithLast } from '../keyboard/enter-navigation';
import { focusWhen } from '../keyboard/focus-rules';
import { hasModifier } from '../keyboard/key-event';
import { KeyedText, SaveHint } from '../keyboard/key-hint';
import { useKeysAhead } from '../keyboard/keys-ahead';
import { useScreenKeys } from '../keyboard/screen-keys';
import { KeyLegend } from '../legend/key-legend';
import { useAskAgain } from '../screen/ask-again';
import { ErrorLine } from '../screen/error-line';
import { WorkbenchHeader } from '../screen/workbench-header';
import { EditGrid } from './edit-grid';
import { editGridKeys } from './edit-grid-keys';
import type { EditGridProps } from './edit-grid-props';
import styles from './edit-grid-screen.module.css';
import type { EditState } from './use-row-edits';

type GridProps<Row> = Omit<EditGridProps<Row>, 'label' | 'gridRef' | 'addRef' | 'autoFocus' | 'onSave'>;

interface EditGridScreenProps<Row> extends GridProps<Row> {
  title: string;
  help: ReactNode;
  /** The grid's accessible name, where the screen has more than one. */
  label?: string;
  edits: EditState;
  /** Saves the edits; missing while there is nothing that could be changed. */
  onSave: (() => void) | undefined;
  /** What the status line says once the edits are discarded. */
  discardedText?: string;
  maxWidth?: string;
  saveLabel?: string;
  /** More tools for the heading. */
  actions?: ReactNode;
  /** Fields that choose what the grid shows. */
  choices?: ReactNode;
  choicesLabel?: string;
  /** The screen begins at the choices: there is nothing in the grid yet. */
  beginsAtChoices?: boolean;
  /** What stands before "F3 saves" while something is changed. */
  intoGrid?: string | undefined;
  /** The way back from the grid, as the legend calls it. */
  outOfGrid?: string | undefined;
  error?: Error | null | undefined;
  /** The rows, or what their cells choose from, are still loading: what is typed waits for them. */
  loading?: boolean;
  /** How many rows there are. */
  count: ReactNode;
  /** Stands before "F3 saves" while something is changed. */
  changedText: string;
  legend?: Parameters<typeof editGridKeys>[0];
}

/** A screen that keeps a list: its rows are edited in place, and saved or discarded together. */
export function EditGridScreen<Row>(props: EditGridScreenProps<Row>) {
  const {
    title,
    help,
    label = title,
    edits,
    onSave,
    discardedText,
    saveLabel = 'Save',
    actions,
    maxWidth,
    choices,
    choicesLabel,
    beginsAtChoices = false,
    intoGrid,
    outOfGrid,
    error,
    loading = false,
    count,
    changedText,
    legend,
    ...gridProps
  } = props;
  const { changed, saving, message } = edits;
  const askAgain = useAskAgain();
  /** The list couldn't be read: nobody may call it empty. */
  const isUnread = Boolean(error) && gridProps.rows.length === 0;
  const readOnly = isReadOnlyRuntime(useRuntime()) || gridProps.readOnly === true;
  useKeysAhead(!loading);
  const addRow = useRef<() => void>(null);
  const add = () => addRow.current?.();
  const save = () => {
    // A cell whose text was refused is still being edited.
    const refused = edits.grid.current?.querySelector<HTMLElement>('[aria-invalid=true]');
    if (refused) refused.focus();
    else onSave?.();
  };
  const keyDownInChoices = formKeyDownWithLast(() => edits.grid.current);
  const adds = props.onAdd !== undefined && !readOnly;
  const addText = legend?.add ?? 'Add';
  useScreenKeys({
    save: readOnly || !onSave ? undefined : { run: save, label: saveLabel, enabled: changed && !saving },
    ...(adds && { new: { run: add, label: addText, enabled: !saving } }),
  });

  return (
    <>
      <div className={styles.screen} style={{ '--content-width': maxWidth }}>
        <PageTitle title={title} />
        <WorkbenchHeader title={title} help={help}>
          {!readOnly && changed && (
            <button
              type="button"
              className={toolbarButtonClass()}
              disabled={saving}
              onClick={() => {
                edits.discard(discardedText);
                edits.focusGrid();
              }}
            >
              Discard
            </button>
          )}
          {actions}
          {!readOnly && (
            <>
              {adds && <ToolButton job="new" label={addText} disabled={saving} onClick={add} />}
              {onSave && (
                <ToolButton
                  job="save"
                  label={saving ? 'Saving…' : saveLabel}
                  look="primary"
                  disabled={saving || !changed}
                  className={styles.save}
                  onClick={save}
                />
              )}
            </>
          )}
        </WorkbenchHeader>
        {choices && (
          <form
            aria-label={choicesLabel}
            data-focus-region="filters"
            className={styles.choices}
            onKeyDown={event => {
              keyDownInChoices(event);
              if (!intoGrid || event.defaultPrevented || event.key !== 'ArrowDown' || hasModifier(event))
                return;
              event.preventDefault();
              edits.focusGrid();
            }}
            onSubmit={event => {
              event.preventDefault();
              edits.focusGrid();
            }}
          >
            {choices}
          </form>
        )}
        <ErrorLine error={error} onRetry={askAgain} />
        <EditGrid
          addLabel="Add"
          {...gridProps}
          emptyText={isUnread ? '' : loading ? 'Loading…' : gridProps.emptyText}
          savedKey={edits.savedKey}
          refusedKey={edits.refusedKey}
          onActiveChange={row => {
            edits.cursorKey.current = row === undefined ? '' : gridProps.rowKey(row);
            gridProps.onActiveChange?.(row);
          }}
          // Another list is another grid, which begins at its first cell.
          key={label}
          label={label}
          gridRef={edits.grid}
          addRef={addRow}
          autoFocus={!beginsAtChoices}
          readOnly={readOnly || saving}
          onSave={onSave}
        />
        <div className={styles.status}>
          {!loading && !isUnread && <span>{count}</span>}
          {changed && (
            <span>
              <SaveHint>{changedText}</SaveHint>
            </span>
          )}
          {message && (
            <span
              role={message.failed ? 'alert' : 'status'}
              className={message.failed ? styles.failed : undefined}
            >
              <KeyedText>{message.text}</KeyedText>
            </span>
          )}
        </div>
      </div>
      <KeyLegend
        keys={[
          ...(intoGrid ? [{ letter: '↓', label: intoGrid, when: focusWhen.intoList }] : []),
          ...(outOfGrid ? [['focusFilters', outOfGrid] as const] : []),
          ...editGridKeys({ ...legend, readOnly }),
        ]}
      />
    </>
  );
}
