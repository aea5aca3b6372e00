import { useQuery } from '@tanstack/react-query';
import { type BillLine, lineUnits, linkedUnits, roundQuantity } from '@zarvo/bill-model/bill-line';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import {
  type ListedInventoryMovement,
  listInventoryMovements,
} from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { batchLabel } from '@zarvo/values/batch-dates';
import { formatDate } from '@zarvo/values/format';
import { useRef, useState } from 'react';
import { formatGridQuantity } from '~/entry/grid-formats';
import { NumberCell } from '~/entry/number-cell';
import { saveFromDialog } from '~/entry/save-from-dialog';
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { Button } from '~/kit/fields/button';
import { ContextHelp } from '~/kit/fields/context-help';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { Field } from '~/kit/fields/field';
import { FoldMark } from '~/kit/grid/fold-mark';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery } from '~/runtime/books/call-books';
import type { BillSheet } from '../bill-sheet';
import { quantityText } from './figure-cells';
import styles from './goods-dialog.module.css';
import {
  fittingFirst,
  type GoodsKind,
  goodsKind,
  goodsNumber,
  offeredGoods,
  setLinkedQuantity,
  unlinkGoods,
} from './linked-goods';

interface GoodsPanelProps {
  line: BillLine;
  /** All lines of the bill, which take from the same goods. */
  lines: readonly BillLine[];
  /** The id of the saved bill under edit; else empty. */
  savedId: string;
  docType: BillType;
  /** The account of the bill's party. */
  party: string;
  sheet: BillSheet;
}

interface GoodsDialogProps extends Omit<GoodsPanelProps, 'line'> {
  open: boolean;
  /** The line that the goods are linked to; it stays while the dialog closes. */
  line: BillLine | undefined;
  onClose: () => void;
}

/** Links a line to goods that came before their bill. */
export function GoodsDialog({ open, line, onClose, ...panel }: GoodsDialogProps) {
  const content = useRef<HTMLDivElement>(null);
  return (
    <Dialog open={open && line !== undefined} onOpenChange={opens => !opens && onClose()}>
      <DialogContent
        ref={content}
        className={styles.dialog}
        onKeyDown={saveFromDialog(onClose)}
        initialFocus={() => content.current?.querySelector<HTMLElement>(ADDS_GOODS) ?? null}
      >
        {line && (
          <>
            <DialogHeader>
              <DialogTitle>Goods already received: {line.name}</DialogTitle>
            </DialogHeader>
            <GoodsPanel line={line} {...panel} />
          </>
        )}
      </DialogContent>
    </Dialog>
  );
}

const KIND_WORDS: Record<GoodsKind, string> = { receipt: 'received', delivery: 'delivered' };
const ADDS_GOODS = '[role=combobox]';
const NO_ENTRIES: readonly ListedInventoryMovement[] = [];

function GoodsPanel({ line, lines, savedId, docType, party, sheet }: GoodsPanelProps) {
  const [unfolded, setUnfolded] = useState(true);
  const panel = useRef<HTMLDivElement>(null);
  const kind = goodsKind(docType);
  const { data, error, isPending } = useQuery({
    ...booksQuery(listInventoryMovements, {
      query: { product: line.product_id, exclude_invoice: savedId },
    }),
    enabled: unfolded,
  });
  const entries = data?.data ?? NO_ENTRIES;
  const linked = linkedUnits(line);
  const units = lineUnits(line);
  const offered = fittingFirst(line, offeredGoods(lines, entries, kind, party));

  const link = (id: string) => {
    const entry = offered.find(other => other.id === id);
    if (entry) sheet.linkGoods(line.id, { entry, others: entries });
  };
  const unlink = (index: number) => {
    leaveLink(panel.current, index);
    sheet.updateLine(line.id, (before, tax) => unlinkGoods(before, index, tax));
  };
  return (
    <div ref={panel} className={styles.panel}>
      <Button
        look="quiet"
        aria-expanded={unfolded}
        className={styles.fold}
        onClick={() => setUnfolded(!unfolded)}
      >
        <FoldMark open={unfolded} />
        Goods already {KIND_WORDS[kind]}
        {linked > 0 && ` · ${quantityText(linked)} units linked`}
      </Button>
      {unfolded && (
        <>
          <p className={styles.left}>
            Stock to move: {quantityText(Math.max(0, roundQuantity(units - linked)))}
            <ContextHelp label="Goods allocation help">
              <p>Link goods already received or delivered to avoid moving the same stock twice.</p>
              <a href="/stock/goods-movements" target="_blank" rel="noreferrer">
                Open goods entries in a new tab
              </a>
            </ContextHelp>
          </p>
          {line.goods_allocations.map(({ movement_id, quantity, reference, movement_date }, index) => {
            const id = `linked-goods-${index + 1}`;
            return (
              <div key={movement_id} className={styles.link}>
                <span>
                  {reference || line.name} · {formatDate(movement_date)}
                </span>
                <Field label="Linked quantity" htmlFor={id}>
                  <NumberCell
                    id={id}
                    label={`Linked goods quantity ${index + 1}`}
                    className={styles.quantity}
                    format={formatGridQuantity}
                    value={quantity}
                    onValue={units =>
                      sheet.updateLine(line.id, (before, tax) => setLinkedQuantity(before, index, units, tax))
                    }
                  />
                </Field>
                <Button
                  size="small"
                  aria-label={`Unlink goods entry ${index + 1}`}
                  onClick={() => unlink(index)}
                >
                  Unlink
                </Button>
              </div>
            );
          })}
          <Field label="Add an existing goods entry">
            <SearchableSelect
              aria-label="Add recorded goods"
              placeholder={`Choose goods ${kind}`}
              searchPlaceholder="Search reference, date or batch"
              options={offered.map(goodsOption)}
              value=""
              onValueChange={link}
              loading={isPending}
              error={error && errorMessage(error)}
            />
          </Field>
          {linked > units && (
            <p role="alert" className={styles.alert}>
              Linked goods exceed the bill quantity.
            </p>
          )}
        </>
      )}
    </div>
  );
}

function goodsOption(entry: ListedInventoryMovement) {
  const { id, document_reference, reference, movement_date, batch_number, pending_quantity } = entry;
  const date = formatDate(movement_date);
  return {
    value: id,
    label: goodsNumber(entry) || `${date} · ${entry.item_name}`,
    description: `${batchLabel(batch_number)} · ${quantityText(pending_quantity)} units unbilled`,
    keywords: [date, batch_number, document_reference, reference].filter(Boolean).join(' '),
  };
}

/**
 * Moves the focus away from a link that goes: to the next link, else to the one before it, else to the field that adds
 * one.
 */
function leaveLink(panel: HTMLElement | null, index: number): void {
  const buttons = panel?.querySelectorAll<HTMLElement>('[aria-label^="Unlink"]') ?? [];
  const next = buttons[index + 1] ?? buttons[index - 1] ?? panel?.querySelector<HTMLElement>(ADDS_GOODS);
  next?.focus();
}
