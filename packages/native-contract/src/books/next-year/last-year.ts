import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import type { ListedEntryDraft } from '../entry-drafts/entry-drafts';

/** What this year opened with, and what last year closes with now, as texts. */
export interface OpeningDifference {
  name: string;
  opening: string;
  closing: string;
}

export interface LastYearState {
  /** 2025-26; empty where last year's books don't lie beside these. */
  previous_year: string;
  /** Why they lie there and still can't be read. */
  notice: string;
  /** Entries that were begun there and never saved, the newest first. */
  unfinished: ListedEntryDraft[];
  /** Openings wait for the user's word: this year was made before it followed the last one. */
  differences: OpeningDifference[];
  /** Sentences on what came over and should be looked at. */
  notices: string[];
}

export const readLastYear = endpoint('GET', '/api/zarvo/last-year').answers<{ data: LastYearState }>();

/**
 * Brings over what last year closes with now. The main device does so by itself; a year that was made before asks the
 * user first, whose answer comes with it.
 */
export const followLastYear = endpoint('POST', '/api/zarvo/last-year/follow', {
  body: z.object({ answer: z.optional(z.enum(['yes', 'no'])) }),
}).answers<{ data: { notices: string[] } }>();

/** The sentences have been read, and go. */
export const forgetLastYearNotices = endpoint('POST', '/api/zarvo/last-year/notices-read').answers();
