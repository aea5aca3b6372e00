import { isInwardType, lineUnits } from '@zarvo/bill-model/bill-line';
import {
  type BillGodowns,
  chooseLineGodown,
  type GodownOption,
  godownOptions,
  godownShort,
  lineGodownText,
  NO_GODOWN,
  needsGodownChoice,
  stockAtGodown,
} from '@zarvo/bill-model/line-godowns';
import { useMemo } from 'react';
import { GRID_CELL_CLASS } from '~/entry/grid-cells';
import { Lookup } from '~/kit/choose/lookup';
import type { LookupColumn } from '~/kit/choose/lookup-rows';
import { classNames } from '~/kit/theme/class-names';
import { type CellProps, cellLabel } from './cells';
import styles from './cells.module.css';
import { quantityText } from './figure-cells';
import { StockFigure } from './stock-figure';

const PANEL_PX = 320;

const COLUMNS: readonly LookupColumn<GodownOption>[] = [
  { key: 'godown', title: 'Godown', width: 'minmax(10rem, 1fr)', render: ({ label }) => label },
  {
    key: 'stock',
    title: 'Stock',
    width: '5rem',
    align: 'right',
    render: ({ stock }) => <StockFigure quantity={stock} none="muted" />,
  },
];

export function GodownCell({ godowns, ...props }: CellProps & { godowns: BillGodowns }) {
  const { line, settings } = props;
  const { stock, map } = godowns;
  const { product_id: product, stock_location: godown } = line;
  const inward = isInwardType(settings.docType);
  const options = useMemo(() => godownOptions(stock, map, product, inward), [stock, map, product, inward]);
  const mustChoose = needsGodownChoice(line, stock, map);
  const isShort = godownShort(line, lineUnits(line), map, inward);
  return (
    <Lookup
      data-cell="godown"
      aria-label={cellLabel(props)}
      aria-invalid={isShort || undefined}
      title={
        isShort
          ? `More than the ${quantityText(stockAtGodown(map, product, godown ?? ''))} in this godown`
          : undefined
      }
      className={classNames(GRID_CELL_CLASS, styles.choose)}
      options={options}
      columns={COLUMNS}
      panelWidth={PANEL_PX}
      mustChoose={mustChoose}
      placeholder={mustChoose ? 'Choose…' : ''}
      value={godown === '' ? NO_GODOWN : (godown ?? '')}
      label={lineGodownText(line, stock)}
      onSelect={({ value }) => settings.sheet.updateLine(line.id, before => chooseLineGodown(before, value))}
    />
  );
}
