import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { textUpTo } from '../text-up-to';

export const LONGEST_FOOTER_MESSAGE = 200;

/** A line at the foot of printed bills. */
export interface FooterMessage {
  id: string;
  message: string;
  sort_order: number;
  /** The ids of the series whose bills print it; none for a line that is only kept. */
  series: string[];
}

export const listFooterMessages = endpoint('GET', '/api/zarvo/footer-messages').answers<{
  data: FooterMessage[];
}>();

/** From then on these series print these lines in this order; without a series it is the kept lines that change. */
export const saveFooterMessages = endpoint('PUT', '/api/zarvo/footer-messages', {
  body: z.object({ series: z.array(z.string()), messages: z.array(textUpTo(LONGEST_FOOTER_MESSAGE)) }),
}).answers();
