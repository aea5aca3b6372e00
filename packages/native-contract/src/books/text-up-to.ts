import * as z from 'zod/mini';

export const textUpTo = (most: number) => z.string().check(z.maxLength(most, `at most ${most} characters`));
