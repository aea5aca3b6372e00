import * as z from 'zod/mini';
import type { ControlAccount } from '../../bridge';
import { endpoint } from '../../endpoint';

/** The engine signs in to the control service for pages that can't reach it themselves. */
export const signInThroughBooks = endpoint('POST', '/api/zarvo/control/sign-in', {
  body: z.object({
    email: z.string().check(z.trim(), z.maxLength(254)),
    password: z.string().check(z.maxLength(256)),
  }),
}).answers<ControlAccount>();
