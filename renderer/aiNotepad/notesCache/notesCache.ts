import * as rows from './notesRows';
import * as store from './notesStore';

/** The notes that this device has, by person. */
export const notesCache = { ...store, ...rows };
