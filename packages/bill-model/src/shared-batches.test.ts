import { expect, test } from 'vitest';
import { SAMPLE_BATCH, sampleLine } from './sample-bill';
import { withSharedBatches } from './shared-batches';

const TAX = { hasGstin: true, isIgst: false };

type Typed = [number: string, manufactured?: string, expiry?: string];

test.each<[string, Typed[], Typed[]]>([
  [
    'free goods below the billed ones',
    [['F1', '01/01/2026', '31/08/2026'], ['f1 ']],
    [
      ['F1', '01/01/2026', '31/08/2026'],
      ['f1 ', '2026-01-01', '2026-08-31'],
    ],
  ],
  [
    'free goods above them',
    [['F1'], ['F1', '', '31/08/2026']],
    [
      ['F1', '', '2026-08-31'],
      ['F1', '', '31/08/2026'],
    ],
  ],
  [
    'a date on each, one of them a month',
    [
      ['F1', '01/01/2026', '08/2026'],
      ['F1', '', '31/08/2026'],
    ],
    [
      ['F1', '2026-01-01', '2026-08-31'],
      ['F1', '2026-01-01', '2026-08-31'],
    ],
  ],
  [
    'two batches, and free goods of each',
    [['F1', '', '31/08/2026'], ['F1'], ['F1', '', '30/09/2026'], ['F1']],
    [
      ['F1', '', '31/08/2026'],
      ['F1', '', '2026-08-31'],
      ['F1', '', '30/09/2026'],
      ['F1', '', '2026-09-30'],
    ],
  ],
  ['other numbers', [['F1', '', '31/08/2026'], ['F2']], [['F1', '', '31/08/2026'], ['F2']]],
])('lines with one number have the dates of either: %s', (_, typed, meant) => {
  const lines = typed.map(([batch_number, manufactured = '', expiry = '']) =>
    sampleLine({ batch_number, manufactured, expiry }, TAX),
  );
  const found = withSharedBatches(lines, 'PIN');
  expect(found.map(line => [line.batch_number, line.manufactured, line.expiry])).toEqual(
    meant.map(([number, manufactured = '', expiry = '']) => [number, manufactured, expiry]),
  );
});

test('free goods follow the bill, and not an older batch with their number', () => {
  const known = { batch_id: 'batch', batches: [SAMPLE_BATCH], batch_number: 'B1' };
  const billed = sampleLine({ batch_number: 'B1', expiry: '30/09/2028' }, TAX);
  const free = sampleLine(known, TAX);
  expect(withSharedBatches([billed, free], 'PIN')[1]).toMatchObject({ batch_id: '', expiry: '2028-09-30' });
  expect(withSharedBatches([free, free], 'PIN')[1]).toMatchObject({ batch_id: 'batch' });
});
