/*
 * Draws the search box, a status line, messages and the list of matches. usePicker supplies the
 * matches, the active row and the key handling, while VirtualRows draws the rows near the visible
 * part. The focus stays in the search box: the active row is only named to it through
 * aria-activedescendant, so the row ids built from listId must agree in both places. Loading or an
 * error empties the list, and the status line tells which.
 */
import { counted } from '@zarvo/values/format';
import { useId, useRef } from 'react';
import { useMediaQuery } from '~/runtime/appearance/media-query';
import { useCompactScale } from '~/runtime/appearance/text-size';
import { CheckIcon, SearchIcon } from '../fields/icons';
import { Input } from '../fields/input';
import { classNames } from '../theme/class-names';
import type { FoundOptions } from './close-matches';
import type { PickOption } from './fuzzy-search';
import type { VirtualizedPickerProps } from './picker-props';
import { usePicker } from './use-picker';
import { VirtualRows } from './virtual-rows';
import styles from './virtualized-picker.module.css';

/**
 * The list's height limit before scaling, used when the caller gives no maxListHeight. At 28
 * pixels a row it holds about twelve and a half rows.
 */
const LIST_PX = 352;
const FINGER_ROW_PX = 44;
const FINGER_QUERY = '(pointer: coarse), (max-width: 639px)';

/** A search box over a list that draws only its visible rows. */
export function VirtualizedPicker<Option extends PickOption>(props: VirtualizedPickerProps<Option>) {
  const { value, selectedValues, disabled = false, maxListHeight, rowHeight = 28 } = props;
  const name = props['aria-label'] ?? 'Search options';
  const ownSearch = useRef<HTMLInputElement>(null);
  // A caller that moves the focus itself passes its own ref; otherwise the picker keeps one.
  const search = props.searchInputRef ?? ownSearch;
  const listId = useId();
  const statusId = useId();
  const scale = useCompactScale();
  // The caller's height is raised to a minimum of 24, or 44 for fingers, and then scaled. At scale
  // 1 the default 28 stays 28 with a mouse and becomes 44 on touch; a rowHeight of 20 becomes 24
  // with a mouse.
  const rowPx = Math.round(Math.max(rowHeight, useMediaQuery(FINGER_QUERY) ? FINGER_ROW_PX : 24) * scale);
  // Measured at the key press, because the style sheet may make the list lower than asked. 352
  // pixels with rows of 28 give about 12.6, so the result needn't be whole; it is 0 when the list
  // isn't in the page.
  const visibleRows = () => (document.getElementById(listId)?.clientHeight ?? 0) / rowPx;
  const picker = usePicker(props, search, visibleRows);
  const { found, activeRow, unavailable } = picker;
  const { options: matches, close } = found;
  // Old matches aren't offered while the list loads or has failed.
  const shown = props.loading || props.error ? 0 : matches.length;
  // A refused name takes precedence over the caller's own message, since it explains why the key
  // didn't lead on.
  const emptyMessage = picker.refusedName
    ? `Nothing has the name “${picker.refusedName}”. Choose another.`
    : (props.emptyMessage ?? 'No matches. Try a different name or code.');

  // Pressing the mouse on a row is prevented from taking the focus, so the search box keeps it and
  // typing can go on. A disabled option still gets the click, and choose turns it down.
  const renderRow = (row: number) => {
    const option = matches[row];
    // A row number beyond the present matches draws nothing.
    if (!option) return null;
    // With selectedValues several options can be chosen, and aria-selected tells which. With a
    // single value aria-selected follows the active row instead, and only the check mark shows the
    // saved choice.
    const chosen = selectedValues ? selectedValues.includes(option.value) : option.value === value;
    return (
      // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are the search box's.
      <div
        id={`${listId}-${row}`}
        role="option"
        tabIndex={-1}
        aria-selected={selectedValues ? chosen : row === activeRow}
        aria-disabled={disabled || option.disabled || undefined}
        aria-setsize={matches.length}
        aria-posinset={row + 1}
        title={[option.label, option.description].filter(Boolean).join(' — ')}
        data-active={row === activeRow || undefined}
        className={styles.row}
        onMouseDown={event => event.preventDefault()}
        onClick={() => picker.choose(option)}
      >
        {props.renderOption?.(option) ?? (
          <>
            <span className={styles.label}>{option.label}</span>
            {option.description && <span className={styles.description}>{option.description}</span>}
          </>
        )}
        <span className={styles.mark}>{chosen && <CheckIcon />}</span>
      </div>
    );
  };

  // The message box stands not only over an empty list but also where no match is close: with 0
  // close and 3 similar ones, it appears above those three rows. The matches are also passed as
  // rows, so that a new result brings the active row into view even if its number is unchanged.
  return (
    <div className={styles.picker}>
      <div className={styles.search}>
        <SearchIcon />
        <Input
          ref={search}
          id={props.searchInputId}
          type="text"
          role="combobox"
          aria-label={name}
          aria-autocomplete="list"
          aria-expanded="true"
          data-always-open=""
          aria-controls={listId}
          aria-describedby={statusId}
          aria-activedescendant={activeRow >= 0 && !unavailable ? `${listId}-${activeRow}` : undefined}
          autoComplete="off"
          spellCheck={false}
          placeholder={props.searchPlaceholder ?? 'Search by name or code…'}
          {...picker.inputHandlers}
        />
      </div>
      <div id={statusId} role="status" className={styles.status}>
        {statusText(props, found, picker.lags)}
      </div>
      {props.error && (
        <div role="alert" className={styles.error}>
          {props.error}
        </div>
      )}
      {props.renderActions?.(matches)}
      {(!shown || !close) && (
        <div
          role={picker.refusedName ? 'alert' : undefined}
          className={classNames(styles.empty, picker.refusedName !== '' && styles.error)}
          style={{ minHeight: rowPx }}
        >
          {!props.loading && !props.error && emptyMessage}
        </div>
      )}
      <VirtualRows
        id={listId}
        role="listbox"
        aria-label={name}
        aria-busy={props.loading || picker.lags}
        aria-multiselectable={selectedValues !== undefined}
        className={classNames(maxListHeight === undefined && styles.low)}
        count={shown}
        similarFrom={close}
        rowHeight={rowPx}
        maxHeight={maxListHeight ?? Math.round(LIST_PX * scale)}
        overscan={4}
        activeRow={activeRow}
        rows={matches}
        renderRow={renderRow}
      />
    </div>
  );
}

/**
 * The text that screen readers announce as the search goes on. The order counts: loading hides an
 * error, and both hide the counts, which would describe a list that isn't drawn.
 */
function statusText(
  { loading, error }: Pick<VirtualizedPickerProps, 'loading' | 'error'>,
  { options, close }: FoundOptions<PickOption>,
  lags: boolean,
): string {
  if (loading) return 'Loading…';
  if (error) return 'The list could not be loaded.';
  if (lags) return 'Searching…';
  // The close matches come first in options, so the rest are the similar ones: 8 options with
  // close at 5 leave 3. When none are left, the second part is dropped.
  const similar = options.length - close;
  return [counted(close, 'match'), ...(similar ? [counted(similar, 'similar', 'similar')] : [])].join(', ');
}
