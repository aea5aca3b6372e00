/**
 * An engine ends with this code where its books have to be lifted to its schema first. That takes minutes with large
 * books on a slow computer, so it's a step of its own, `--lift-config`, which nobody's patience ends.
 */
export const OLDER_BOOKS = 64;

/** An engine that is older than its books ends with these words. */
export const NEWER_BOOKS = 'These books were made by a newer version of Zarvo.';
