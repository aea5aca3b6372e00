import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import sharp from 'sharp';
import { type KnownFacts, readBill } from './bill/read-bill';
import { loadTextReader } from './text/models';
import { openPicture } from './text/open-picture';
import { readUpright } from './text/upright';

// The control service sends the photos of one bill after the other and ends this process when none has come for a
// while: the memory that it takes to find text is never given back.

export interface ReadRequest extends KnownFacts {
  photos: Uint8Array[];
}

export type ReadAnswer = { bill: PrintedBill } | { failure: string };

const loading = loadTextReader();

// Pages send nothing else. Whoever sends his own files gets at no decoder that isn't needed.
sharp.block({ operation: ['VipsForeignLoad'] });
sharp.unblock({ operation: ['VipsForeignLoadJpeg'] });

process.on('message', async (request: ReadRequest) => {
  process.send?.(await answer(request));
});
process.on('disconnect', () => process.exit());

async function answer({ photos, ...facts }: ReadRequest): Promise<ReadAnswer> {
  try {
    const reader = await loading;
    const texts = [];
    for (const photo of photos) texts.push(await readUpright(reader, await openPicture(photo)));
    return { bill: readBill(texts, facts) };
  } catch (error) {
    return { failure: error instanceof Error ? (error.stack ?? error.message) : String(error) };
  }
}
