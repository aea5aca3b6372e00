import { type ItemMerge, mergeItems, previewItemMerge } from '@zarvo/native-contract/books/items/item-merge';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { PickOption } from '~/kit/choose/fuzzy-search';
import { Lookup } from '~/kit/choose/lookup';
import type { LookupColumn } from '~/kit/choose/lookup-rows';
import { Button } from '~/kit/fields/button';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '~/kit/fields/dialog';
import { Field } from '~/kit/fields/field';
import { formatReportQuantity } from '~/kit/figures/formats';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { describeMergeMoves, mergeCandidates } from './item-merge';
import styles from './item-merge-dialog.module.css';

interface ItemMergeDialogProps {
  /** The item that goes; the dialog is open while there is one. */
  item: StockItem | null;
  items: readonly StockItem[];
  onMerged: (merge: ItemMerge) => void;
  onClose: () => void;
}

export function ItemMergeDialog({ item, items, onMerged, onClose }: ItemMergeDialogProps) {
  const [merging, setMerging] = useState(false);
  return (
    <Dialog open={item !== null} onOpenChange={open => !open && !merging && onClose()}>
      <DialogContent showCloseButton={!merging} className={styles.dialog}>
        {item && (
          <MergeChoice
            item={item}
            items={items}
            merging={merging}
            setMerging={setMerging}
            onMerged={onMerged}
          />
        )}
      </DialogContent>
    </Dialog>
  );
}

interface KeptOption extends PickOption {
  onHand: number;
}

const columns: readonly LookupColumn<KeptOption>[] = [
  { key: 'item', title: 'Item', width: 'minmax(0, 1fr)', render: option => option.label },
  { key: 'code', title: 'Code', width: '7rem', render: option => option.description },
  {
    key: 'stock',
    title: 'On hand',
    width: '6rem',
    align: 'right',
    render: option => formatReportQuantity(option.onHand),
  },
];

interface MergeChoiceProps extends Omit<ItemMergeDialogProps, 'item' | 'onClose'> {
  item: StockItem;
  merging: boolean;
  setMerging: (merging: boolean) => void;
}

function MergeChoice({ item, items, merging, setMerging, onMerged }: MergeChoiceProps) {
  const cancel = useRef<HTMLButtonElement>(null);
  const [kept, setKept] = useState<KeptOption | null>(null);
  const [preview, setPreview] = useState<ItemMerge | null>(null);
  const [failure, setFailure] = useState('');
  /** The item that was chosen last: an answer counts only for that one. */
  const asked = useRef('');
  const options = useMemo(
    () =>
      mergeCandidates(item, items).map(
        (other): KeptOption => ({
          value: other.id,
          label: other.name,
          description: other.sku,
          onHand: other.quantity_on_hand,
        }),
      ),
    [item, items],
  );
  const call = (into: string) => ({ parameters: { id: item.id }, body: { into } });

  const choose = async (option: KeptOption) => {
    asked.current = option.value;
    setKept(option);
    setPreview(null);
    setFailure('');
    try {
      const { data } = await callBooks(previewItemMerge, call(option.value));
      if (asked.current !== option.value) return;
      flushSync(() => setPreview(data));
      cancel.current?.focus();
    } catch (error) {
      if (asked.current === option.value) setFailure(errorMessage(error));
    }
  };
  const merge = async () => {
    if (!kept || merging) return;
    setMerging(true);
    setFailure('');
    try {
      const { data } = await callBooks(mergeItems, call(kept.value));
      onMerged(data);
    } catch (error) {
      setFailure(errorMessage(error));
    }
    setMerging(false);
  };

  return (
    <>
      <DialogHeader>
        <DialogTitle>Merge {item.name} into another item</DialogTitle>
      </DialogHeader>
      {options.length > 0 ? (
        <Field label="Keep item">
          <Lookup
            options={options}
            columns={columns}
            panelWidth={520}
            mustChoose
            disabled={merging}
            value={kept?.value ?? ''}
            label={kept?.label ?? ''}
            onSelect={option => void choose(option)}
          />
        </Field>
      ) : (
        <p className={styles.text}>
          No other item has the packing {item.packing_label || 'of this item'}; only items of the same packing
          can be merged.
        </p>
      )}
      <div aria-live="polite" className={styles.preview}>
        {preview && (
          <>
            <p className={styles.text}>
              Every transaction of <b>{preview.from_name}</b> moves to <b>{preview.into_name}</b>:{' '}
              {describeMergeMoves(preview)}.
            </p>
            <p className={styles.text}>
              <b>{preview.into_name}</b> then has {formatReportQuantity(preview.stock_on_hand)} in stock, and{' '}
              <b>{preview.from_name}</b> is deleted. Bills keep the name and code they printed.
            </p>
            <p className={styles.text}>
              From now on their stock is valued as one: closing stock and profit of earlier days may change.
            </p>
          </>
        )}
        {failure && (
          <p role="alert" className={styles.failure}>
            {failure}
          </p>
        )}
      </div>
      <DialogFooter>
        <DialogClose render={<Button ref={cancel} disabled={merging} />}>Cancel</DialogClose>
        <Button look="destructive" disabled={!preview || merging} onClick={() => void merge()}>
          {merging ? 'Merging…' : 'Merge'}
        </Button>
      </DialogFooter>
    </>
  );
}
