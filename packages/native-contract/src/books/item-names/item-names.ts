import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';

// The companies and the technical names that groups draw on.

export interface ListedName {
  id: string;
  name: string;
  /** The number of groups that have it. */
  groups: number;
}

export interface TechnicalName extends ListedName {
  ingredients: string[];
}

const merged = z.object({ id: z.string(), merge_into: z.string() });
const removed = z.object({ id: z.string(), delete: z.literal(true) });

/** Without an id it is a new name. */
const named = z.object({ id: z.optional(z.string()), name: z.string() });
const nameChange = z.union([merged, removed, named]);
const technicalNameChange = z.union([
  merged,
  removed,
  // Empty: the ingredients that the name states. Left out: the same, unless others were typed for it before.
  z.extend(named, { ingredients: z.optional(z.array(z.string())) }),
]);

export type TechnicalNameChange = z.infer<typeof technicalNameChange>;

/** By name. */
export const listItemCompanies = endpoint('GET', '/api/zarvo/item-companies').answers<{
  data: ListedName[];
}>();
export const listTechnicalNames = endpoint('GET', '/api/zarvo/technical-names').answers<{
  data: TechnicalName[];
}>();

// Each takes what changed only and applies it as one set: a name may take the old name of another.

export const saveItemCompanies = endpoint('PUT', '/api/zarvo/item-companies', {
  body: z.object({ companies: z.array(nameChange) }),
  maxBodyBytes: LIST_BYTES,
}).answers();
export const saveTechnicalNames = endpoint('PUT', '/api/zarvo/technical-names', {
  body: z.object({ technical_names: z.array(technicalNameChange) }),
  maxBodyBytes: LIST_BYTES,
}).answers();
