import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
/** What a process says about its own build. */
export interface NativeBuild {
  product: string;
  version: string;
  commit: string;
  schema: string;
}

/** A record without a version is none. */
export function parseBuildRecord(value: unknown): NativeBuild | null {
  if (!isRecord(value)) return null;
  const text = (name: string) => (typeof value[name] === 'string' ? value[name] : '');
  const build = {
    product: text('product'),
    version: text('version'),
    commit: text('commit'),
    schema: text('schema'),
  };
  return build.version ? build : null;
}

export function parseBuildInfo(json: string): NativeBuild | null {
  return parseBuildRecord(readJson(json));
}
