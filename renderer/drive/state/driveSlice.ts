/*
 * Merges six groups of reducers into one Redux Toolkit slice, so that they all change the same
 * `DriveState`. Because the groups are spread into one object, a reducer name used in two of them
 * would keep only the later reducer.
 */
import { createSlice } from '@reduxjs/toolkit';
import { duplicatesReducers } from '../duplicates/duplicatesReducers';
import { tidyReducers } from '../tidy/tidyReducers';
import { initialDriveState } from './driveState';
import { browsingReducers } from './reducers/browsing';
import { gateReducers } from './reducers/gate';
import { itemReducers } from './reducers/item';
import { transferReducers } from './reducers/transfers';

const slice = createSlice({
  name: 'drive',
  initialState: initialDriveState,
  reducers: {
    ...gateReducers,
    ...browsingReducers,
    ...itemReducers,
    ...transferReducers,
    ...tidyReducers,
    ...duplicatesReducers,
  },
});

export const driveReducer = slice.reducer;
export const driveActions = slice.actions;
