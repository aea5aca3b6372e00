/**
 * An engine ends with this code where its books have to be lifted to its schema first. That takes minutes with large
 * books on a slow computer, so it's a step of its own, `--lift-config`, which nobody's patience ends.
 */
export const OLDER_BOOKS = 64;
