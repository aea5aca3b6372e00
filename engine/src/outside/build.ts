/*
 * Gathers the build's version and commit with the schema version, turned into text, in one
 * constant record.
 */
import type { NativeBuild } from '@zarvo/native-contract/build-record';
import { SCHEMA_VERSION } from '../schema/steps';

/** Put in by the build. */
declare const ZARVO_VERSION: string;
declare const ZARVO_COMMIT: string;

export const BUILD: NativeBuild = {
  product: 'desktop',
  version: ZARVO_VERSION,
  commit: ZARVO_COMMIT,
  schema: String(SCHEMA_VERSION),
};
