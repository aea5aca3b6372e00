/*
 * Lets a main device `us`, opened at epoch 3, hear answers one after another and compares whether
 * it may still write. A second test moves a clock by hand to find when silence counts as offline.
 */
import type { HeardAuthority } from '@zarvo/native-contract/authority';
import { expect, test } from 'vitest';
import { WriteGate } from './write-gate';

const authority = (epoch: number, primary_device_id: string): HeardAuthority => ({
  authority: { epoch, primary_device_id },
});

/**
 * Being replaced lasts: `us` at epoch 3 again doesn't lift it, though the same answer lifts a
 * refusal. An answer of epoch 2 changes nothing, even if it names another device.
 */
const cases: [name: string, heard: HeardAuthority[], state: { write_allowed: boolean; replaced: boolean }][] =
  [
    ['the same device and epoch', [authority(3, 'us')], { write_allowed: true, replaced: false }],
    ['another device', [authority(3, 'them')], { write_allowed: false, replaced: true }],
    ['a higher epoch', [authority(4, 'us')], { write_allowed: false, replaced: true }],
    ['an old answer', [authority(2, 'them')], { write_allowed: true, replaced: false }],
    ['a refusal', [{ refused: 'removed' }], { write_allowed: false, replaced: false }],
    [
      'a refusal that passed',
      [{ refused: 'refused' }, authority(3, 'us')],
      { write_allowed: true, replaced: false },
    ],
    [
      'us again after another device',
      [authority(3, 'them'), authority(3, 'us')],
      { write_allowed: false, replaced: true },
    ],
  ];

test.each(cases)('after hearing %s', (_, heard, state) => {
  const gate = new WriteGate({ role: 'primary', deviceId: 'us', epoch: 3 });
  for (const message of heard) gate.hear(message);
  expect(gate.state).toMatchObject(state);
  expect(gate.pausedBecause === '').toBe(state.write_allowed);
});

test('a main device that hears nothing counts as offline', () => {
  const clock = { now: 0 };
  const stopwatch = () => {
    const start = clock.now;
    return () => clock.now - start;
  };
  const gate = new WriteGate({ role: 'primary', deviceId: 'us', epoch: 3, stopwatch });
  const isOfflineAt = (seconds: number) => {
    clock.now = seconds * 1000;
    return gate.state.offline;
  };
  // Before the first word the limit is 10 s, and reaching it exactly is enough.
  expect([isOfflineAt(9), isOfflineAt(10)]).toEqual([false, true]);
  // Heard with the clock at 10 s, so the 30 s limit runs out at 40.
  gate.hear(authority(3, 'us'));
  expect([isOfflineAt(39), isOfflineAt(40)]).toEqual([false, true]);
});
