/*
 * Builds both wordings of each message about an unsaved entry and checks that only the one for the
 * entry's own screen names the save key or says that the entry is still here.
 */
import { expect, test } from 'vitest';
import {
  nothingSavedMessage,
  relayOutcomeMessage,
  slowMainDeviceMessage,
  type WhyUnsaved,
} from './relay-outcome';

test.each<[string, WhyUnsaved]>([
  ['slow', slowMainDeviceMessage(4_000, 'F3')],
  ['silent', slowMainDeviceMessage('no answer', 'F3')],
  ['without a line', slowMainDeviceMessage('no line', 'F3')],
  ['off line', slowMainDeviceMessage({ refusal: 'Office is offline.' }, 'F3')],
  ['not reached', nothingSavedMessage('F3')],
  ['not confirmed', relayOutcomeMessage({ kind: 'not-saved' }, 'bill', 'F3')],
  ['not answered yet', relayOutcomeMessage({ kind: 'pending' }, 'bill', 'F3')],
])(
  'whoever has left an entry whose save was %s is not sent to the save key of another one',
  (_, { here, elsewhere }) => {
    // A refusal's wording names no key, so it matches through "still here" alone.
    expect(here).toMatch(/F3|still here/);
    expect(elsewhere).not.toMatch(/F3|here/);
  },
);
