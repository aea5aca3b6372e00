import { notFound } from '@tanstack/react-router';

const RECORD_ID_LENGTH = 15;

/** Answers "not found" to an address that can't be a record's, before its screen loads or asks anything. */
export function recordGuard<Name extends string>(...names: Name[]) {
  return {
    beforeLoad: ({ params }: { params: Record<Name, string> }) => {
      if (names.some(name => params[name].length !== RECORD_ID_LENGTH)) throw notFound();
    },
  };
}
