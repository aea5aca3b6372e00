/*
 * Lists the keys that work now, in one table for the current screen and others for the whole app.
 * The screen's rows come from the registry that screens fill, the rest from the fixed shortcut
 * table, and both are brought into the same row shape before they are drawn.
 */
import { Link } from '@tanstack/react-router';
import { useRef } from 'react';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { Kbd } from '~/kit/keyboard/key-hint';
import { type ScreenKeyItem, screenKeyId, useScreenKeyList } from '~/kit/keyboard/screen-key-registry';
import { tabsBridge } from '~/runtime/host/bridges';
import { keyTexts } from '~/runtime/keyboard/key-text';
import { type JobGroup, type JobId, jobIds, jobTable } from '~/runtime/keyboard/shortcut-table';
import styles from './key-help.module.css';

interface KeyTableRow {
  id: string;
  label: string;
  keys: string;
}

export function KeyHelpDialog({
  open,
  onOpenChange,
}: {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}) {
  /** The tables have the focus first, so that the arrows scroll what doesn't fit. */
  const tables = useRef<HTMLDivElement>(null);
  // The index of -1 on the tables lets them take the focus by script without becoming a stop for
  // the Tab key.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent initialFocus={tables} className={styles.dialog}>
        <DialogHeader>
          <DialogTitle>Keyboard</DialogTitle>
        </DialogHeader>
        <div ref={tables} tabIndex={-1} className={styles.tables}>
          <KeyTables />
        </div>
        <Link to="/settings/keyboard" className={styles.more} onClick={() => onOpenChange(false)}>
          Every shortcut (menu 8 V)
        </Link>
      </DialogContent>
    </Dialog>
  );
}

function KeyTables() {
  const screenKeys = useScreenKeyList();
  // The keys for tabs are listed only where the host offers a bridge for them.
  return (
    <>
      <KeyTable caption="This screen" rows={screenKeys.filter(isKeyOfScreen).map(screenKeyRow)} />
      <KeyTable caption="Everywhere" rows={groupRows('everywhere')} />
      {tabsBridge() && <KeyTable caption="Tabs" rows={groupRows('tabs')} />}
      <KeyTable caption="Typing in fields" rows={groupRows('fields')} />
    </>
  );
}

function KeyTable({ caption, rows }: { caption: string; rows: readonly KeyTableRow[] }) {
  // Without rows the caption goes too, as on a screen with no keys of its own.
  if (!rows.length) return null;
  return (
    <table className={styles.table}>
      <caption>{caption}</caption>
      <tbody>
        {rows.map(({ id, label, keys }) => (
          <tr key={id}>
            <th scope="row">{label}</th>
            <td>
              <Kbd>{keys}</Kbd>
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}

function isKeyOfScreen({ job, enabled }: ScreenKeyItem): boolean {
  // A missing `enabled` counts as enabled. Jobs of other groups are left out, since the tables by
  // group are the place for them.
  return enabled !== false && (!job || ['lists', 'actions'].includes(jobTable[job].group));
}

function screenKeyRow(item: ScreenKeyItem): KeyTableRow {
  const { job, letter = '', label } = item;
  // The job gives the keys and a fallback label. The item's own id and label come after the spread
  // and so replace the job's.
  const own = job ? jobRow(job) : { label: '', keys: letter };
  return { ...own, id: screenKeyId(item), label: label ?? own.label };
}

function groupRows(group: JobGroup): KeyTableRow[] {
  // Rows keep the order of `jobIds`.
  return jobIds.filter(job => jobTable[job].group === group).map(jobRow);
}

function jobRow(job: JobId): KeyTableRow {
  // A job with several keys gets one row, with the keys parted by dots.
  return { id: job, label: jobTable[job].label, keys: keyTexts(job).join(' · ') };
}
