import { useQuery } from '@tanstack/react-query';
import { listPackings, type Packing, savePackings } from '@zarvo/native-contract/books/packings/packings';
import { counted } from '@zarvo/values/format';
import { numberFormat } from '@zarvo/values/number-format';
import { packingUnits } from '@zarvo/values/packing-size';
import { useMemo } from 'react';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { isNewRow } from '~/kit/edit-grid/new-row';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { blankZero, formatCount } from '~/kit/figures/formats';
import { AddHint } from '~/kit/keyboard/key-hint';
import { callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { packingsQuery } from '../stock-queries';
import {
  blankPacking,
  isBlankPacking,
  type PackingRow,
  packingChanges,
  packingIdentity,
  renamePacking,
  resizePacking,
  sizeProblem,
} from './model';
import styles from './screen.module.css';

const NO_PACKINGS: Packing[] = [];
const SOURCE = {
  queryKey: packingsQuery.queryKey,
  readNewest: async () => (await callBooks(listPackings)).data,
};
const UNITS = [{ value: '', label: '—' }, ...packingUnits];
const sizeText = blankZero(numberFormat({ maximumFractionDigits: 6 }));
const itemCount = blankZero(formatCount);

export function Screen() {
  const { data: packings = NO_PACKINGS, error, isPending } = useQuery(packingsQuery);
  const edits = useRowEdits<PackingRow>(packings, packingIdentity, SOURCE);
  const { rows, unsaved, isStruck } = edits;
  const saved = useMemo(() => new Map<string, PackingRow>(packings.map(row => [row.id, row])), [packings]);
  const kept = rows.filter(row => !isStruck(row));
  const unfit = kept.filter(row => unsaved.has(row.id) && sizeProblem(row));
  // A row that was just added can't be saved yet, but nothing is called wrong in it.
  const problems = unfit.filter(row => !isBlankPacking(row));
  const [wrong] = problems;

  const columns = packingColumns(kept);
  const save = () => {
    const [first] = unfit;
    if (first) {
      edits.say(`${first.label || 'A packing'}: ${sizeProblem(first)}`, true);
      return edits.focusGrid();
    }
    void edits.save(columns, async ({ unsaved: changed }) => {
      await callBooks(savePackings, { body: { packings: packingChanges(changed, isStruck) } });
      return 'Packings saved.';
    });
  };
  const toggleDelete = (row: PackingRow) => {
    const { label, items } = row;
    if (items && !isStruck(row)) {
      const use = counted(items, 'item');
      return edits.say(`${label} is the packing of ${use}; it stays. Rename it instead.`, true);
    }
    edits.say('');
    edits.toggleDelete(row);
  };

  return (
    <EditGridScreen
      title="Packings"
      help={<Help />}
      maxWidth="44rem"
      edits={edits}
      onSave={save}
      error={error}
      columns={columns}
      rows={rows}
      rowKey={packingIdentity.rowKey}
      onRowsChange={after => {
        edits.say('');
        edits.change(after);
      }}
      onAdd={() => edits.add(blankPacking())}
      addLabel="Add packing"
      onToggleDelete={toggleDelete}
      isStruck={isStruck}
      isChanged={(row, key) => {
        if (isNewRow(row) || isStruck(row)) return key === 'label';
        const before = saved.get(row.id);
        return isPackingField(key) && row[key] !== before?.[key];
      }}
      rowClass={row => (problems.includes(row) ? styles.problem : undefined)}
      loading={isPending}
      emptyText={
        <>
          No packings yet. <AddHint />
        </>
      }
      count={
        <>
          {counted(rows.length, 'packing')}
          {wrong && (
            <span className={styles.wrong}>
              {wrong.label || 'A new packing'}: {sizeProblem(wrong)}
              {problems.length > 1 && ` (and ${formatCount(problems.length - 1)} more)`}
            </span>
          )}
        </>
      }
      changedText="Changed"
      legend={{ add: 'Add', remove: 'Delete / keep' }}
    />
  );
}

function isPackingField(key: string): key is 'label' | 'quantity' | 'unit' {
  return key === 'label' || key === 'quantity' || key === 'unit';
}

function packingColumns(kept: readonly PackingRow[]): EditGridColumn<PackingRow>[] {
  return [
    {
      key: 'label',
      title: 'Packing',
      width: 'minmax(10rem, 1fr)',
      edit: 'text',
      maxLength: 30,
      value: ({ label }) => label,
      set: (row, text) => renamePacking(row, text, kept),
      cellClass: () => styles.label,
    },
    {
      key: 'quantity',
      title: 'One pack holds',
      width: '8rem',
      numeric: true,
      edit: 'number',
      value: ({ quantity }) => (quantity ? String(quantity) : ''),
      display: ({ quantity }) => sizeText(quantity),
      set: resizePacking,
    },
    {
      key: 'unit',
      title: 'Unit',
      width: '6rem',
      edit: 'select',
      value: ({ unit }) => unit,
      options: () => UNITS,
      set: (row, unit) => ({ ...row, unit }),
    },
    { key: 'items', title: 'Items', width: '6rem', numeric: true, value: ({ items }) => itemCount(items) },
  ];
}

function Help() {
  return (
    <>
      <p>
        The packings items come in, with how much one pack holds. The litre and kilogram reports (fertiliser
        and pesticide registers, stock in litres or kg) count an item's packs by this size, so it must agree
        with the label: 1.5LT is 1.5 litre or 1500 ml, never 1.5 ml. A label that states its size (100ML,
        25KG, 20X250GM) fills the size in; a bag, tin or box takes its size by hand.
      </p>
      <p>
        Renaming a packing renames every item in it (Neem Oil 500ml), resizing it changes the litres or
        kilograms its items count, and a packing no item uses can be deleted. Move with the arrow keys, type
        or press Enter to change a field, Enter again to keep it. {keyText('new')} adds a packing,{' '}
        {keyText('delete')} marks an unused one to delete, {keyText('save')} saves.
      </p>
    </>
  );
}
