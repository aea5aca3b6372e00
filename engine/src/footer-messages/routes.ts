import {
  listFooterMessages as listFooterMessagesEndpoint,
  saveFooterMessages as saveFooterMessagesEndpoint,
} from '@zarvo/native-contract/books/footer-messages/footer-messages';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { listFooterMessages, saveFooterMessages } from './footer-messages';

export const reads: Route<ReadContext>[] = [
  route(listFooterMessagesEndpoint, ({ context }) => ({ data: listFooterMessages(context.database) })),
];

export const writes: WriteRoute[] = [
  writeRoute('saveFooterMessages', saveFooterMessagesEndpoint, { asksPin: true }, ({ body, context }) =>
    saveFooterMessages(context.change, body),
  ),
];
