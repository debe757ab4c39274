/*
 * Keeps the state of the preferences dialog: whether it is open, its tab and the chosen
 * appearance. A tab requested on opening waits in `openOnTab` until a tab is set or the dialog
 * closes.
 */
import type { Reducer } from '@reduxjs/toolkit';

export type AppearanceChoice = 'auto' | 'dark' | 'light';

interface SettingsPreferenceState {
  isOpenPreferenceModal: boolean;
  activeTab: string;
  /** The tab that the dialog must select when it opens. Null afterwards, or when no tab was requested. */
  openOnTab: string | null;
  appearance: AppearanceChoice;
}

export const settingsPreferenceActionTypes = {
  TOGGLE_PREFERENCE_MODAL: 'TOGGLE_PREFERENCE_MODAL',
  SET_ACTIVE_TAB: 'SET_ACTIVE_TAB',
  TOGGLE_APPEARANCE: 'TOGGLE_APPEARANCE',
} as const;

/**
 * A function, so the stored appearance is read when the reducer first needs a state and not on
 * import. "auto" applies when nothing is stored.
 */
const initialState = (): SettingsPreferenceState => ({
  isOpenPreferenceModal: false,
  activeTab: '1',
  openOnTab: null,
  appearance: (localStorage.getItem('appearance') as AppearanceChoice | null) ?? 'auto',
});

export const settingsPreferenceModal: Reducer<SettingsPreferenceState> = (state = initialState(), action) => {
  const {
    type,
    toggle,
    activeTab = null,
    value,
  } = action as unknown as {
    type: string;
    toggle: boolean;
    activeTab?: string | null;
    value: AppearanceChoice;
  };
  switch (type) {
    case settingsPreferenceActionTypes.TOGGLE_PREFERENCE_MODAL:
      // Opening leaves `activeTab` alone and only records the request. Closing drops it, even if a
      // tab is passed.
      return { ...state, isOpenPreferenceModal: toggle, openOnTab: toggle ? activeTab : null };
    case settingsPreferenceActionTypes.SET_ACTIVE_TAB:
      // Setting a tab settles the request. Without a tab in the action, the current one stays.
      return { ...state, activeTab: activeTab ?? state.activeTab, openOnTab: null };
    case settingsPreferenceActionTypes.TOGGLE_APPEARANCE:
      return { ...state, appearance: value };
    default:
      return state;
  }
};
