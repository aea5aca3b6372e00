import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { RequestFailure } from '@zarvo/service/request-failure';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../testing/test-engine';
import { pageDigest } from '../backup/snapshot';
import { ControlClient } from '../outside/control-client';
import { fetchBooks } from './fetch-books';

vi.mock('@zarvo/values/pause', () => ({ pause: async () => undefined }));

test('the list and its pages are asked for again where an answer was cut', async () => {
  const folder = temporaryFolder();
  const target = join(folder, 'data.db.new');
  const access = { storeId: 'shop', ledgerId: 'year', deviceId: 'counter', deviceSecret: 'secret' };
  const client = new ControlClient({ ...access, controlUrl: 'http://127.0.0.1:9' });
  const page = Buffer.alloc(4096, 'bills');
  const pageList = pageDigest(page);
  const cut = new RequestFailure('cut', 0);
  vi.spyOn(client, 'pageList').mockRejectedValueOnce(cut).mockResolvedValue(pageList);
  vi.spyOn(client, 'readPages').mockRejectedValueOnce(cut).mockResolvedValue(page);
  const root = pageDigest(pageList).toString('hex');
  await fetchBooks({ client, backupId: 'backup', root, old: join(folder, 'none'), target, tell: () => {} });
  expect(readFileSync(target).equals(page)).toBe(true);
});
