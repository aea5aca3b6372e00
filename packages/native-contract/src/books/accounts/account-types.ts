import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

export interface AccountType {
  id: string;
  name: string;
  display_order: number;
}

/** In the order in which the trial balance and the final accounts show them. */
export const listAccountTypes = endpoint('GET', '/api/zarvo/account-types').answers<{
  data: AccountType[];
}>();

/** Takes the id of every type once, in the new order. */
export const saveAccountTypeOrder = endpoint('PUT', '/api/zarvo/account-types/order', {
  body: z.object({ ids: z.array(z.string()) }),
}).answers();
