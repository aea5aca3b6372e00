/*
 * Names the running build; `typeof` lets a run without the build's values fall back instead of
 * throwing a ReferenceError.
 */
import type { NativeBuild } from '@zarvo/native-contract/build-record';

/** The build puts the version in. */
declare const ZARVO_VERSION: string | undefined;
declare const ZARVO_COMMIT: string | undefined;

export const BUILD: NativeBuild = {
  product: 'online',
  version: typeof ZARVO_VERSION === 'string' ? ZARVO_VERSION : 'development',
  commit: typeof ZARVO_COMMIT === 'string' ? ZARVO_COMMIT : '',
  schema: '',
};
