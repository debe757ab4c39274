/*
 * Combines the functions of both modules into one `notesCache` object.
 */
import * as rows from './notesRows';
import * as store from './notesStore';

export const notesCache = { ...store, ...rows };
