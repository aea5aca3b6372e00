/*
 * Connects the places endpoints to the places list. A read wraps listPlaces as `data`; a save
 * takes the body's names as the whole new list, so a place left out of them is deleted.
 */
import {
  listPlaces as listPlacesEndpoint,
  savePlaces as savePlacesEndpoint,
} from '@zarvo/native-contract/books/places/places';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { listPlaces, savePlaces } from './places';

export const reads: Route<ReadContext>[] = [
  route(listPlacesEndpoint, ({ context }) => ({ data: listPlaces(context.database) })),
];

export const writes: WriteRoute[] = [
  writeRoute('savePlaces', savePlacesEndpoint, { asksPin: false }, ({ body, context }) =>
    savePlaces(context.change, body.names),
  ),
];
