import { memo, useState } from 'react';
import { EntryControls, type PrintButtonProps } from '~/entry/entry-controls';
import { PARTY_KEY, usePartyKey } from '~/entry/party-key';
import { useFocusContext } from '~/kit/keyboard/focus-context';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { BillPrintButton } from '../bill-print-button';
import type { BillEntryState } from './use-bill';

interface BillControlsProps
  extends Pick<BillEntryState, 'edit' | 'submitting' | 'submit' | 'canPrint' | 'keeping'> {
  /** The number of the saved bill under edit. */
  number: string;
  isTyped: boolean;
  isDraft: boolean;
}

export const BillControls = memo(function BillControls({ edit, number, ...entry }: BillControlsProps) {
  const adding = useAddingLabel();
  usePartyKey('bill-party');
  return (
    <EntryControls
      {...entry}
      clear={{ noun: 'bill', saved: edit ? `bill ${number}` : undefined }}
      keys={[
        'next',
        'edit',
        'stopEdit',
        ['list', 'List'],
        ['delete', 'Remove line'],
        PARTY_KEY,
        { job: 'addNew', label: adding ?? 'New', when: () => adding !== null },
        'back',
      ]}
      PrintButton={SaveAndPrintBill}
    />
  );
});

function SaveAndPrintBill({ canSave, submitting, submit }: PrintButtonProps) {
  const [open, setOpen] = useState(false);
  const print = () => void submit({ output: 'printer' });
  useScreenKeys({
    print: { run: print, label: 'Save & print', enabled: canSave, when: focusWhen.anywhere, saves: true },
    printOptions: { run: () => setOpen(true), enabled: !submitting, when: focusWhen.anywhere, saves: true },
  });
  return (
    <BillPrintButton
      save
      disabled={!canSave}
      open={open}
      onOpenChange={setOpen}
      onPrint={request => void submit(request)}
    />
  );
}

/** What the focused field can add a record of; null when it can't. */
function useAddingLabel(): string | null {
  const { element } = useFocusContext();
  return element?.closest('[data-adds]')?.getAttribute('data-adds') ?? null;
}
