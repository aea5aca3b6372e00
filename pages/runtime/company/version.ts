import { type NativeBuild, parseBuildRecord } from '@zarvo/native-contract/build-record';
import { apiFetch } from '../books/books-client';

/** Seven hexadecimal digits that name the state of the sources these pages were built from. */
export const UI_BUILD_ID: string = import.meta.env.VITE_BUILD_ID ?? '';

const EDITIONS: Record<string, string> = {
  desktop: 'Zarvo Desktop',
  mobile: 'Zarvo Mobile',
  online: 'Zarvo Online',
};

export async function fetchVersion(): Promise<NativeBuild | null> {
  return parseBuildRecord(await apiFetch('/api/zarvo/version'));
}

/** A build whose text is as long as that of the engine, for the time until it has answered. */
export const AWAITED_BUILD: NativeBuild = {
  product: 'desktop',
  version: '0.0.0',
  commit: UI_BUILD_ID,
  schema: '0',
};

/** "Zarvo Desktop 1.4.2 · build a1b2c3d · schema 41", with the pages' own build where it is another. */
export function versionText(build: NativeBuild, uiBuild = UI_BUILD_ID): string {
  const { product, version, commit, schema } = build;
  const clean = (id: string) => id.replace(/-dirty$/, '');
  return [
    `${(Object.hasOwn(EDITIONS, product) && EDITIONS[product]) || 'Zarvo'} ${version}`,
    commit && `build ${commit}`,
    schema && `schema ${schema}`,
    uiBuild && clean(uiBuild) !== clean(commit) && `UI ${uiBuild}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
