import { memo, useEffect, useEffectEvent, useState } from 'react';
import { ConfirmAction } from '~/kit/document/confirm-action';
import { Button } from '~/kit/fields/button';
import { useFocusContext } from '~/kit/keyboard/focus-context';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { EDITABLE_SELECTOR, focusAndSelect } from '~/kit/keyboard/page-elements';
import { canHandleScreenKey, useScreenKeys } from '~/kit/keyboard/screen-keys';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { KeyLegend } from '~/kit/legend/key-legend';
import { toast } from '~/kit/toast/toast';
import { BillPrintButton } from '../bill-print-button';
import type { BillEntryState } from './use-bill';

interface EntryControlsProps
  extends Pick<BillEntryState, 'edit' | 'submitting' | 'submit' | 'canPrint' | 'keeping'> {
  /** Of the saved bill under edit. */
  number: string;
  /** There is something to save. */
  isTyped: boolean;
  /** The entry goes on with a draft, which can be cleared before anything is typed. */
  isDraft: boolean;
}

/** What the keys do, and the buttons that end the entry: the same whatever is typed. */
export const EntryControls = memo(function EntryControls(props: EntryControlsProps) {
  const { edit, submitting, submit, canPrint, keeping, number, isTyped, isDraft } = props;
  const [printMenu, setPrintMenu] = useState(false);
  const canSave = !submitting && isTyped;
  const canClear = !submitting && (isTyped || isDraft);
  const adding = useAddingLabel();
  useScreenKeys({
    save: { run: () => void submit(), label: 'Save', enabled: canSave, when: focusWhen.anywhere },
    print: canPrint
      ? { run: () => void submit(true), label: 'Save & print', enabled: canSave, when: focusWhen.anywhere }
      : undefined,
    printOptions: canPrint
      ? { run: () => setPrintMenu(true), enabled: !submitting, when: focusWhen.anywhere }
      : undefined,
    hold: { run: () => void keeping.hold(), label: 'Hold', enabled: canSave, when: focusWhen.anywhere },
  });
  usePartyKey();

  return (
    <KeyLegend
      omit={['save', 'print', 'printOptions', 'clear']}
      keys={[
        'next',
        'edit',
        'stopEdit',
        ['list', 'List'],
        ['delete', 'Remove line'],
        { letter: '/', label: 'Party', when: focusWhen.outsideFields },
        { job: 'addNew', label: adding ?? 'New', when: () => adding !== null },
        'back',
      ]}
    >
      <ConfirmAction
        job="clear"
        label={edit ? 'Discard changes' : 'Clear bill'}
        enabled={canClear}
        question={edit ? `Discard the changes to bill ${number}?` : 'Clear this bill?'}
        detail={
          edit
            ? 'The saved bill stays as it was, and this unfinished edit leaves Drafts.'
            : 'Everything typed on it goes and it leaves Drafts; a new bill starts.'
        }
        confirmLabel={edit ? 'Discard' : 'Clear'}
        busyLabel={edit ? 'Discarding…' : 'Clearing…'}
        failure="Could not clear the bill. Try again."
        content={
          <>
            <KeyHint job="clear" /> {edit ? 'Discard' : 'Clear'}
          </>
        }
        onConfirm={async () => {
          await keeping.clear();
          toast.success(edit ? 'Changes discarded' : 'Bill cleared', { id: 'entry-cleared' });
          requestAnimationFrame(() => requestAnimationFrame(focusMainStart));
        }}
      />
      <Button type="submit" disabled={!canSave} {...shortcutProps('save')}>
        <KeyHint job="save" /> {submitting ? 'Saving…' : 'Save'}
      </Button>
      {canPrint && (
        <BillPrintButton
          save
          disabled={!canSave}
          open={printMenu}
          onOpenChange={setPrintMenu}
          onPrint={request => void submit(request)}
        />
      )}
    </KeyLegend>
  );
});

/** What the focused field can add a record of; null when it can't. */
function useAddingLabel(): string | null {
  const { element } = useFocusContext();
  return element?.closest('[data-adds]')?.getAttribute('data-adds') ?? null;
}

function usePartyKey(): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, target } = event;
    if (key !== '/' || event.altKey || event.ctrlKey || event.metaKey || !canHandleScreenKey(event)) return;
    if (target instanceof Element && target.closest(EDITABLE_SELECTOR)) return;
    event.preventDefault();
    const party = document.getElementById('bill-party');
    if (party) focusAndSelect(party);
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}
