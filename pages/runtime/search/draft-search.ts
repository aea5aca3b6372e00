import { isRecordId } from '@zarvo/native-contract/identifier';
import { type RawSearch, searchText } from './search-readers';

/** The unfinished entry that an entry screen opens again. */
interface DraftSearch {
  draft: string | undefined;
}

export function parseDraftSearch(search: RawSearch): DraftSearch {
  const draft = searchText(search.draft);
  return { draft: isRecordId(draft) ? draft : undefined };
}
