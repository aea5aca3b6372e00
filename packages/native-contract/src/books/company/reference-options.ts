import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { longText } from '../text-up-to';

// Texts that the books keep to be offered again while typing.

export const REFERENCE_OPTION_KINDS = [
  'narration',
  'account_subarea',
  'transport_name',
  'salutation',
] as const;

const kind = z.enum(REFERENCE_OPTION_KINDS);

const referenceOption = z.object({
  kind,
  label: longText.check(z.trim(), z.minLength(1, 'Type the text.')),
  category: z._default(longText, ''),
  /** 0 for none: such texts come last. */
  sort_order: z._default(z.int().check(z.gte(0)), 0),
});

export type NewReferenceOption = z.infer<typeof referenceOption>;

export interface ReferenceOption extends NewReferenceOption {
  id: string;
}

const count = (most: number) => z.coerce.number().check(z.int(), z.gte(1), z.lte(most));

export const listReferenceOptions = endpoint('GET', '/api/zarvo/reference-options', {
  query: z.object({
    kind,
    /** Found anywhere in the text or its category. */
    q: z._default(z.string(), ''),
    page: z._default(count(1_000_000), 1),
    per_page: z._default(count(200), 30),
  }),
}).answers<{ data: { items: ReferenceOption[]; total: number; page: number; per_page: number } }>();

export const createReferenceOption = endpoint('POST', '/api/zarvo/reference-options', {
  body: referenceOption,
}).answers<{ data: string }>();

export const updateReferenceOption = endpoint('PUT', '/api/zarvo/reference-options/:id', {
  body: referenceOption,
}).answers();
