import { memo } from 'react';
import type { DraftKeeping } from '~/entry/draft-keeping';
import { EntryControls } from '~/entry/entry-controls';
import { PARTY_KEY, usePartyKey } from '~/entry/party-key';
import type { EntrySaving } from '~/entry/use-entry-save';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import type { LegendKey } from '~/kit/legend/legend-items';

interface NoteControlsProps extends Pick<EntrySaving, 'submitting' | 'submit' | 'canPrint'> {
  keeping: DraftKeeping;
  /** The number of the saved note under edit. */
  number: string | undefined;
  isTyped: boolean;
  isDraft: boolean;
}

const KEYS: readonly LegendKey[] = [
  'next',
  'move',
  'edit',
  'stopEdit',
  ['list', 'List'],
  ['delete', 'Remove line'],
  PARTY_KEY,
  'back',
];

export const NoteControls = memo(function NoteControls({ number, ...entry }: NoteControlsProps) {
  const { submitting, submit, canPrint, isTyped } = entry;
  usePartyKey('note-party');
  useScreenKeys({
    // A note that the party issued isn't printed here. Whoever is used to the print key saves by it.
    print: canPrint
      ? undefined
      : {
          run: () => void submit(),
          label: 'Save',
          enabled: !submitting && isTyped,
          when: focusWhen.anywhere,
          saves: true,
        },
  });
  return <EntryControls {...entry} clear={{ noun: 'entry', saved: number }} keys={KEYS} />;
});
