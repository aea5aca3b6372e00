/*
 * Checks that a queue keeps its order past a failure.
 */
import { expect, test } from 'vitest';
import { SerialQueue } from './serial-queue';

test('tasks run in their order, and a failed one holds up nobody', async () => {
  const queue = new SerialQueue();
  const order: string[] = [];
  const slow = queue.run(async () => {
    // Gives up its turn before the push: tasks run side by side would record "second" first.
    await Promise.resolve();
    order.push('first');
    throw new Error('no luck');
  });
  const quick = queue.run(() => order.push('second'));
  await expect(slow).rejects.toThrow('no luck');
  await quick;
  expect(order).toEqual(['first', 'second']);
});
