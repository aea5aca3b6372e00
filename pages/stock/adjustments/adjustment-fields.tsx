/*
 * Shows one stock adjustment for editing and keeps no state of its own: values come from `entry`,
 * and edits go to `onChange` as partial changes for the owner to merge. The item list supplies the
 * batches to choose from. Product and quantity pass through the model first, which picks an
 * obvious batch and gives the quantity its sign.
 */
import { useQuery } from '@tanstack/react-query';
import type { StockAdjustment } from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { splitBatches } from '@zarvo/values/batch-dates';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { EntryItemFields } from '../entry-item-fields';
import { QuantityField } from '../quantity-field';
import { batchChoices } from '../stock-entries';
import { itemMastersQuery } from '../stock-queries';
import { chooseProduct, needsBatch, withQuantity } from './model';

interface AdjustmentFieldsProps {
  entry: StockAdjustment;
  /** The entry is of stock that was found: more was counted than the books had. */
  isFound: boolean;
  /**
   * Gets only the fields that change. A new product brings `stock_batch` along, so merge them
   * together or the old item's batch would remain.
   */
  onChange: (changes: Partial<StockAdjustment>) => void;
}

export function AdjustmentFields({ entry, isFound, onChange }: AdjustmentFieldsProps) {
  const { data: items = [] } = useQuery(itemMastersQuery);
  // Undefined while the list loads or when it lacks the product; the batch helpers are then given
  // no batches.
  const item = items.find(({ id }) => id === entry.product);
  // An entry that already names a batch keeps the field even when no numbered batch is known, so
  // the choice stays visible.
  const hasBatches = splitBatches(item?.batches).numbered.length > 0 || entry.stock_batch !== '';
  return (
    <EntryItemFields
      entry={entry}
      dateName="adjustment_date"
      date={entry.adjustment_date}
      onDate={adjustment_date => onChange({ adjustment_date })}
      onProduct={(product, item) => onChange(chooseProduct(product, item))}
    >
      <QuantityField
        label={isFound ? 'Qty added' : 'Qty lost'}
        name="quantity_change"
        required
        value={entry.quantity_change}
        onChange={typed => onChange(withQuantity(typed, isFound))}
      />
      {hasBatches && (
        <SelectField
          label="Batch"
          name="stock_batch"
          fieldWidth="20rem"
          required={needsBatch(entry, item?.batches)}
          title="Choose the batch that the goods were lost from."
          value={entry.stock_batch}
          options={batchChoices(item?.batches, {
            value: entry.stock_batch,
            number: entry.batch_number,
            withStock: true,
          })}
          onValueChange={stock_batch => onChange({ stock_batch })}
        />
      )}
      <TextField
        label="Note"
        name="narration"
        fieldWidth="20rem"
        value={entry.narration}
        onChange={({ target }) => onChange({ narration: target.value })}
      />
    </EntryItemFields>
  );
}
