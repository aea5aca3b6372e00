/*
 * Lists the pending merges and asks for a yes, without saving anything itself. The list editor
 * opens it when a save includes merges: onMerge then sends the whole set, while Cancel or another
 * way of closing calls onClose and leaves the edits as they are.
 */
import { counted } from '@zarvo/values/format';
import { useRef } from 'react';
import { Button } from '~/kit/fields/button';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '~/kit/fields/dialog';
import { formatCount } from '~/kit/figures/formats';
import type { NameKind, NameRow } from './model';
import styles from './named-list.module.css';

interface MergeNamesDialogProps {
  open: boolean;
  kind: NameKind;
  /**
   * The whole list and not just the names that merge, since the name of each target is looked up
   * in it.
   */
  rows: readonly NameRow[];
  onMerge: () => void;
  onClose: () => void;
}

/** Asks before names are merged, which takes some of them away for good. */
export function MergeNamesDialog({ open, kind, rows, onMerge, onClose }: MergeNamesDialogProps) {
  // Takes the focus on opening, so an Enter typed on from the grid cancels instead of merging.
  const cancel = useRef<HTMLButtonElement>(null);
  const merged = rows.filter(({ mergeInto }) => mergeInto);
  // One merge reads "this company", three read "these 3 companies".
  const what =
    merged.length === 1 ? `this ${kind.noun}` : `these ${formatCount(merged.length)} ${kind.plural}`;
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent initialFocus={cancel}>
        <DialogHeader>
          <DialogTitle>Merge {what}?</DialogTitle>
        </DialogHeader>
        <ul className={styles.merges}>
          {merged.map(({ id, saved, mergeInto }) => (
            <li key={id}>
              <b>{saved?.name}</b> into <b>{rows.find(row => row.id === mergeInto)?.name}</b>:{' '}
              {counted(saved?.groups ?? 0, 'group moves with its items', 'groups move with their items')}, and{' '}
              {saved?.name} leaves the list.
            </li>
          ))}
        </ul>
        <DialogFooter>
          <DialogClose render={<Button ref={cancel} />}>Cancel</DialogClose>
          <Button look="primary" onClick={onMerge}>
            Merge and save
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
