import * as z from 'zod/mini';

/** Of a taxpayer of any kind; whether its last character fits is told by `gstinDoubt`, and may be overruled. */
export const anyGstin = z
  .string()
  .check(
    z.trim(),
    z.toUpperCase(),
    z.regex(/^[0-9]{2}[A-Z0-9]{10}[0-9][A-Z][A-Z0-9]$/, 'Enter the 15-character GSTIN.'),
  );
