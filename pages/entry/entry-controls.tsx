import { capitalised } from '@zarvo/values/format';
import { type ComponentType, memo } from 'react';
import { ConfirmAction } from '~/kit/document/confirm-action';
import { Button } from '~/kit/fields/button';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import type { LegendKey } from '~/kit/legend/legend-items';
import { toast } from '~/kit/toast/toast';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import type { DraftKeeping } from './draft-keeping';
import { GOES_ON, useTypedBehind } from './typed-behind';
import type { EntrySaving } from './use-entry-save';

export interface PrintButtonProps extends Pick<EntrySaving, 'submitting' | 'submit'> {
  canSave: boolean;
}

interface EntryControlsProps extends Pick<EntrySaving, 'submitting' | 'submit' | 'canPrint'> {
  /** Keys of the entry's own that the legend shows, beside those that end it. */
  keys: readonly LegendKey[];
  keeping: DraftKeeping;
  clear: ClearWords;
  /** There is something to save. */
  isTyped: boolean;
  /** The entry goes on with a draft, which can be cleared before anything is typed. */
  isDraft: boolean;
  /** What stands in place of the plain "Save & print". */
  PrintButton?: ComponentType<PrintButtonProps>;
}

/** What the keys do, and the buttons that end the entry: the same whatever is typed. */
export const EntryControls = memo(function EntryControls(props: EntryControlsProps) {
  const { submitting, submit, canPrint, keeping, isTyped, isDraft, PrintButton = SaveAndPrint } = props;
  const readOnly = isReadOnlyRuntime(useRuntime());
  const canSave = !submitting && isTyped && !readOnly;
  const typedBehind = useTypedBehind();
  // However long it takes to put the entry aside, whoever types on means the next one.
  const putAside = async () => {
    typedBehind.hold();
    typedBehind.end((await keeping.hold()) ? 'next' : 'refused');
  };
  useScreenKeys({
    save: { run: () => void submit(), label: 'Save', enabled: canSave, when: focusWhen.anywhere },
    hold: { run: () => void putAside(), label: 'Hold', enabled: canSave, when: focusWhen.anywhere },
  });
  return (
    <KeyLegend omit={['save', 'print', 'printOptions', 'clear']} keys={props.keys}>
      {!readOnly && (
        <>
          {typedBehind.isUnseen && <span role="alert">{GOES_ON}</span>}
          <ClearEntry {...props.clear} keeping={keeping} enabled={!submitting && (isTyped || isDraft)} />
          <Button type="submit" disabled={!canSave} {...shortcutProps('save')}>
            <KeyHint job="save" /> {submitting ? 'Saving…' : 'Save'}
          </Button>
          {canPrint && <PrintButton canSave={canSave} submitting={submitting} submit={submit} />}
        </>
      )}
    </KeyLegend>
  );
});

function SaveAndPrint({ canSave, submit }: PrintButtonProps) {
  const print = () => void submit({ output: 'printer' });
  useScreenKeys({
    print: { run: print, label: 'Save & print', enabled: canSave, when: focusWhen.anywhere, saves: true },
  });
  return (
    <Button look="primary" disabled={!canSave} onClick={print} {...shortcutProps('print')}>
      <KeyHint job="print" /> Save & print
    </Button>
  );
}

/** How the question names what is cleared. */
export interface ClearWords {
  /** What the entry is called, such as "bill"; "entry" where there is no shorter word. */
  noun: string;
  /** The name of the saved document under edit, such as "bill SB/12". Absent for a new entry. */
  saved?: string | undefined;
}

interface ClearEntryProps extends ClearWords {
  keeping: DraftKeeping;
  enabled: boolean;
}

function ClearEntry({ noun, saved, keeping, enabled }: ClearEntryProps) {
  const what = noun === 'entry' ? '' : ` ${noun}`;
  const texts = saved
    ? {
        label: 'Discard changes',
        question: `Discard the changes to ${saved}?`,
        detail: `The saved ${noun} stays as it was, and this unfinished edit leaves Drafts.`,
        confirmLabel: 'Discard',
        busyLabel: 'Discarding…',
      }
    : {
        label: `Clear${what}`,
        question: `Clear this ${noun}?`,
        detail: `Everything typed on it goes and it leaves Drafts; a new ${noun} starts.`,
        confirmLabel: 'Clear',
        busyLabel: 'Clearing…',
      };
  const done = saved ? 'Changes discarded' : what ? `${capitalised(noun)} cleared` : 'Cleared';
  return (
    <ConfirmAction
      job="clear"
      {...texts}
      enabled={enabled}
      failure={`Could not clear the ${noun}. Try again.`}
      content={
        <>
          <KeyHint job="clear" /> {texts.confirmLabel}
        </>
      }
      onConfirm={async () => {
        if (await keeping.clear()) toast.success(done, { id: 'entry-cleared' });
      }}
    />
  );
}
