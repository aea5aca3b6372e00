import styles from './cells.module.css';
import { quantityText } from './figure-cells';

interface StockFigureProps {
  quantity: number;
  /** How a quantity of 0 looks: in a list of godowns it is nothing to worry about. */
  none?: 'alert' | 'muted';
}

/** Stock in a list of choices. */
export function StockFigure({ quantity, none = 'alert' }: StockFigureProps) {
  return <span className={stockClass(quantity, none)}>{quantityText(quantity)}</span>;
}

function stockClass(quantity: number, none: 'alert' | 'muted'): string | undefined {
  if (quantity > 0) return styles.stocked;
  return quantity === 0 && none === 'muted' ? styles.muted : styles.none;
}
