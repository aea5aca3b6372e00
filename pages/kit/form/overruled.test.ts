import { expect, test } from 'vitest';
import { overruledSentence } from './overruled';

const phone = { label: 'Phone', text: '98480 11111' };
const pan = { label: 'PAN', text: '' };
const type = { label: 'Account type', text: null };

test.each([
  [[phone], 'set Phone to 98480 11111'],
  [[phone, pan, type], 'set Phone to 98480 11111, emptied PAN and changed Account type'],
  [[pan, pan, pan, phone, type], 'emptied PAN, emptied PAN, emptied PAN and changed 2 more'],
])('one sentence tells all that somebody else had set', (values, told) => {
  expect(overruledSentence(values)).toBe(`Somebody had meanwhile ${told}: what you typed stands now.`);
});
