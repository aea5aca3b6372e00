import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';
import { textUpTo } from '../text-up-to';

/** A town or village, in capitals and single-spaced. */
export interface Place {
  id: string;
  name: string;
}

export const listPlaces = endpoint('GET', '/api/zarvo/places').answers<{ data: Place[] }>();
/** Takes every name to keep; the list becomes equal to them. */
export const savePlaces = endpoint('PUT', '/api/zarvo/places', {
  body: z.object({ names: z.array(textUpTo(100)) }),
  maxBodyBytes: LIST_BYTES,
}).answers();
