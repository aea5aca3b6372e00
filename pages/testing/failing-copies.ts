/*
 * Importing this module is enough to run `failOnCopies`.
 */
import { failOnCopies } from '@zarvo/values/with-changes';

failOnCopies();
