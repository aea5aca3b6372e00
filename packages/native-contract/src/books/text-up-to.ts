import { counted } from '@zarvo/values/format';
import * as z from 'zod/mini';

export const textUpTo = (most: number) =>
  z.string().check(z.maxLength(most, { error: () => `at most ${counted(most, 'character')}` }));

/** Any name, number or id on a document. */
export const lineText = textUpTo(200);

/** A narration, or the particulars of a note. */
export const longText = textUpTo(1000);
