/*
 * Lists what can stand in for an item, in a dialog that is worked by keys, mouse or touch. The
 * outer component opens the dialog and owns the table's ref; the inner one queries the
 * alternatives and keeps the cursor. Choosing a row hands the whole alternative to the caller, and
 * without such a handler the list is only for looking. The same rows are drawn as table cells or,
 * on a phone, as one cell each.
 */
import { useQuery } from '@tanstack/react-query';
import type { ItemAlternative } from '@zarvo/native-contract/books/items/items';
import { joinActives } from '@zarvo/values/actives';
import { Fragment, type RefObject, useEffect, useId, useRef } from 'react';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { blankZero, formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { useChoosingPress } from '~/kit/grid/choosing-press';
import { useListKeys } from '~/kit/grid/list-keys';
import { PhoneLine } from '~/kit/grid/phone/phone-line';
import { classNames } from '~/kit/theme/class-names';
import { usePhoneLayout, useTouchMode } from '~/runtime/appearance/input-mode';
import { errorMessage } from '~/runtime/books/api-error';
import { keyText } from '~/runtime/keyboard/key-text';
import styles from './alternatives-dialog.module.css';
import { alternativesQuery } from './stock-queries';

/**
 * The record is typed by the kinds of match, so a new kind doesn't compile until it has a label
 * here.
 */
export const alternativeKindLabels: Record<ItemAlternative['match'], string> = {
  pack: 'Other packing',
  same: 'Same technical name',
  actives: 'Same actives',
  shares: 'Shares',
};

/**
 * The cells of a row must follow this order, and the heading of a kind spans as many columns as
 * there are titles.
 */
const TITLES = ['Item', 'Company', 'Technical name', 'MRP', 'Sale price', 'On hand'];
const PAGE_ROWS = 10;
/**
 * One shared empty array, so that `rows` keeps its identity between renders while there is no
 * data.
 */
const NO_ROWS: readonly ItemAlternative[] = [];
const rowKey = ({ id }: ItemAlternative) => id;
const priceText = blankZero(formatReportAmount);

export interface AlternativesDialogProps {
  /** The dialog is open while there is an item. */
  item: string;
  name: string;
  technicalName?: string;
  /**
   * Takes the whole row, not just its id. Where it is missing, the hints below the list don't
   * speak of choosing.
   */
  onChoose?: ((alternative: ItemAlternative) => void) | undefined;
  /** What choosing an item does, such as "bill it instead". */
  chooseLabel?: string;
  onClose: () => void;
}

/** What can stand in for an item: its other packings first, then other products with its active ingredients. */
export function AlternativesDialog({ item, onClose, ...shown }: AlternativesDialogProps) {
  // Made here and not beside the table, because the dialog content needs it to give the table the
  // first focus.
  const grid = useRef<HTMLTableElement>(null);
  // The key remounts the list for another item, so its cursor doesn't carry over from the item
  // before.
  return (
    <Dialog open={item !== ''} onOpenChange={open => !open && onClose()}>
      <DialogContent className={styles.dialog} initialFocus={grid}>
        <Alternatives key={item} item={item} gridRef={grid} {...shown} />
      </DialogContent>
    </Dialog>
  );
}

/**
 * Closing stays with the outer dialog, so the list inside gets no handler for it.
 */
interface AlternativesProps extends Omit<AlternativesDialogProps, 'onClose'> {
  gridRef: RefObject<HTMLTableElement | null>;
}

function Alternatives(props: AlternativesProps) {
  const { item, name, technicalName, onChoose, chooseLabel = 'take it', gridRef } = props;
  const { data: rows = NO_ROWS, error, isPending } = useQuery(alternativesQuery(item));
  const id = useId();
  const list = useListKeys({ rows, rowKey, onOpen: onChoose });
  const { row: current, index } = list;
  const touch = useTouchMode();
  const phone = usePhoneLayout();
  const chosenBy = useChoosingPress();

  // Must be built like the `id` of the rows below, as it is used both to find the row and for
  // `aria-activedescendant`. The prefix from `useId` keeps it unique on the page. It is undefined
  // while no row is current.
  const currentId = current && `${id}-${current.id}`;
  // The focus stays on the table while the cursor moves, so the browser doesn't scroll to the row
  // by itself. With `nearest`, a row that is already in full view doesn't move.
  useEffect(() => {
    if (currentId) document.getElementById(currentId)?.scrollIntoView({ block: 'nearest' });
  }, [currentId]);

  // A heading stands wherever the kind differs from the row before. For pack, pack, same, headings
  // come above the first and the third row; the first is compared with undefined and so gets one.
  // This needs rows that arrive grouped by kind, or a heading would repeat. Headings don't count
  // as places, so `place` matches the cursor's index.
  return (
    <>
      <DialogHeader>
        <DialogTitle>Alternatives: {name}</DialogTitle>
        {technicalName && (
          <p className={styles.technicalName}>
            Technical name <b>{technicalName}</b>
          </p>
        )}
      </DialogHeader>
      <div className={styles.box}>
        <table
          ref={gridRef}
          // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its rows are chosen by keys.
          role="grid"
          tabIndex={0}
          aria-label={`Alternatives to ${name}`}
          aria-activedescendant={currentId}
          className={classNames(styles.grid, phone && styles.phone)}
          onKeyDown={event => list.handleKey(event, PAGE_ROWS)}
        >
          {!phone && (
            <thead>
              <tr>
                {TITLES.map(title => (
                  <th key={title}>{title}</th>
                ))}
              </tr>
            </thead>
          )}
          <tbody>
            {rows.map((row, place) => (
              <Fragment key={row.id}>
                {row.match !== rows[place - 1]?.match && (
                  <tr className={styles.kind}>
                    <td colSpan={phone ? 1 : TITLES.length}>{alternativeKindLabels[row.match]}</td>
                  </tr>
                )}
                <tr
                  id={`${id}-${row.id}`}
                  aria-selected={place === index}
                  className={row.quantity_on_hand <= 0 ? styles.without : undefined}
                  onMouseDown={() => list.move(place)}
                  {...chosenBy(() => onChoose?.(row))}
                >
                  {phone ? <PhoneCell row={row} /> : <Cells row={row} />}
                </tr>
              </Fragment>
            ))}
          </tbody>
        </table>
        {!rows.length && !error && (
          <p className={styles.none}>
            {isPending
              ? 'Loading…'
              : 'No other packing, and no group with this technical name or its active ingredients. Give the group its technical name in Setup Stock C.'}
          </p>
        )}
        {error && (
          <p role="alert" className={styles.error}>
            {errorMessage(error)}
          </p>
        )}
      </div>
      <p className={styles.keys}>
        {touch
          ? onChoose && `Tap an item to ${chooseLabel}. `
          : `${keyText('move')} move${onChoose ? `, ${keyText('open')} to ${chooseLabel}` : ''}, ${keyText('stopEdit')} goes back. `}
        Items in stock come first in each kind.
      </p>
    </>
  );
}

/**
 * Only a partial match names the actives it has in common. The text begins with a space, since it
 * is put straight behind the technical name, and is empty for other kinds.
 */
function sharedText({ match, shared }: ItemAlternative): string {
  return match === 'shares' && shared.length > 0 ? ` (${joinActives(shared)})` : '';
}

/**
 * An MRP of zero gives false in place of a detail, so no bare "MRP" is shown.
 */
function PhoneCell({ row }: { row: ItemAlternative }) {
  const { name, sale_price, mrp, quantity_on_hand, company_name, technical_name } = row;
  return (
    <td>
      <PhoneLine
        name={name}
        figure={priceText(sale_price)}
        details={[
          `${formatReportQuantity(quantity_on_hand)} on hand`,
          mrp > 0 && `MRP ${priceText(mrp)}`,
          company_name,
          technical_name + sharedText(row),
        ]}
      />
    </td>
  );
}

/**
 * Stock of zero or less marks the whole row, while the figure itself is marked as short only below
 * zero. With 0 on hand just the row is marked, with -2 both are.
 */
function Cells({ row }: { row: ItemAlternative }) {
  const shared = sharedText(row);
  return (
    <>
      <td>{row.name}</td>
      <td>{row.company_name}</td>
      <td title={row.technical_name + shared}>
        {row.technical_name}
        {shared}
      </td>
      <td>{priceText(row.mrp)}</td>
      <td>{priceText(row.sale_price)}</td>
      <td className={row.quantity_on_hand < 0 ? styles.short : styles.stock}>
        {formatReportQuantity(row.quantity_on_hand)}
      </td>
    </>
  );
}
