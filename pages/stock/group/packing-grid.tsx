/*
 * Shows the packings of a group as an editable grid and holds no rows of its own. Edits go up
 * through onRowsChange and come back as new rows, while a delete is first judged here: it removes
 * a new row, is refused for a used one, or flips the row's deleted mark.
 */
import type { Packing } from '@zarvo/native-contract/books/packings/packings';
import { EditGrid } from '~/kit/edit-grid/edit-grid';
import type { EditGridProps } from '~/kit/edit-grid/edit-grid-props';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { keyText } from '~/runtime/keyboard/key-text';
import type { GroupFormProblem } from './model';
import { packingColumns } from './packing-columns';
import { type GroupPackingRow, isPackingCellChanged } from './packing-rows';
import styles from './screen.module.css';

/**
 * PackingGrid hands these on to EditGrid as they come.
 */
type GridProps = Pick<
  EditGridProps<GroupPackingRow>,
  | 'readOnly'
  | 'onSave'
  | 'onAdd'
  | 'gridRef'
  | 'addRef'
  | 'autoFocus'
  | 'activeKey'
  | 'savedKey'
  | 'onActiveChange'
  | 'onTyping'
>;

interface PackingGridProps extends GridProps {
  groupName: string;
  packings: readonly Packing[];
  rows: readonly GroupPackingRow[];
  problems: readonly GroupFormProblem[];
  onRowsChange: (rows: readonly GroupPackingRow[]) => void;
  /** Takes out a packing that was never saved. */
  onRemove: (row: GroupPackingRow) => void;
  onRefuse: (sentence: string) => void;
}

export function PackingGrid(props: PackingGridProps) {
  const { groupName, packings, rows, problems, onRowsChange, onRemove, onRefuse, ...grid } = props;
  const touch = useTouchMode();

  const toggleDeleted = (row: GroupPackingRow) => {
    const { saved, deleted } = row;
    // A new row has nothing in the books to be deleted, so the parent drops it instead of striking
    // it out.
    if (!saved) return onRemove(row);
    // Stock on hand alone doesn't tell: with an opening stock of 10 that is all sold, it is 0 and
    // the item is still used.
    const isUsed = saved.quantity_on_hand !== 0 || saved.opening_stock !== 0 || saved.batches.length > 0;
    // Only setting the mark is refused; a row that is already struck can be restored whatever its
    // stock.
    if (isUsed && !deleted) {
      const key = keyText('mergeItem');
      return onRefuse(`${saved.name} has stock or batches; merge it into another item (${key}) instead.`);
    }
    // Just the changed row is passed, not the whole list, so the receiver must lay it over the
    // others by its key.
    onRowsChange([{ ...row, deleted: !deleted }]);
  };
  return (
    <div className={styles.packings}>
      <EditGrid
        {...grid}
        activeColumn={problems[0]?.column}
        label="Packings of the group"
        columns={packingColumns(groupName, packings, rows)}
        rows={rows}
        rowKey={row => row.key}
        onRowsChange={onRowsChange}
        enterAdds
        onToggleDelete={toggleDeleted}
        isStruck={row => row.deleted}
        isChanged={isPackingCellChanged}
        rowClass={row => (problems.some(problem => problem.row === row.key) ? styles.problem : undefined)}
        emptyText={`No packings yet. ${touch ? 'Add one below.' : `Press ${keyText('new')} to add one.`}`}
        addLabel="Add packing"
        removeLabel="Delete"
      />
    </div>
  );
}
