import * as rows from './notesRows';
import * as store from './notesStore';

/** Functions for the notes that are stored on this device. */
export const notesCache = { ...store, ...rows };
