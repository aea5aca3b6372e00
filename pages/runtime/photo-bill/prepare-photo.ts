import { WorkerCalls } from '../worker-calls';
import type { BillPhoto } from './photo-bill';
import { traceBillRead } from './trace';

export interface PreparePhotoRequest {
  id: number;
  file: Blob;
  /** Quarter turns clockwise, 0 to 3. */
  turns: number;
}

export interface PreparePhotoAnswer extends Pick<BillPhoto, 'blob' | 'width' | 'height'> {
  id: number;
  /** What was done to the photo, for the trace. */
  steps: object;
}

const workshop = new WorkerCalls<PreparePhotoRequest, PreparePhotoAnswer>(
  () => new Worker(new URL('./prepare-photo.worker.ts', import.meta.url), { type: 'module' }),
  'The photo could not be made ready.',
);

/** A picture as it is sent to be read: upright, on white, and small enough wherever four attempts allow it. */
export async function preparePhoto(
  file: Blob,
  quarterTurns: number,
): Promise<Pick<BillPhoto, 'blob' | 'width' | 'height'>> {
  const turns = ((quarterTurns % 4) + 4) % 4;
  const { blob, width, height, steps } = await workshop.ask({ file, turns });
  traceBillRead('photo made ready', steps);
  return { blob, width, height };
}
