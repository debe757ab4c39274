/*
 * Holds what the mention box shows, where it stands and whether it is visible. Three action types
 * each change one of these, except that hiding resets them all.
 */
import type { Reducer } from '@reduxjs/toolkit';

export const mentionsSuggestionsActionTypes = {
  CHANGE_STYLES: 'CHANGE_STYLES',
  IS_SHOW_MENTIONS_SUGGESTIONS: 'IS_SHOW_MENTIONS_SUGGESTIONS',
  SET_MENTIONS_SUGGESTIONS: 'SET_MENTIONS_SUGGESTIONS',
} as const;

interface MentionsSuggestionsState {
  suggestions: unknown[];
  /** Where the box stands. */
  styles: { top: number; left: number };
  isShowSuggestions: boolean;
}

const initialState: MentionsSuggestionsState = {
  suggestions: [],
  styles: { top: 0, left: 0 },
  isShowSuggestions: false,
};

export const mentionsSuggestionsReducer: Reducer<MentionsSuggestionsState> = (state = initialState, action) => {
  const { styles, isShow, suggestions } = action as unknown as {
    styles?: Partial<MentionsSuggestionsState['styles']>;
    isShow?: boolean;
    suggestions?: unknown[];
  };
  switch (action.type) {
    case mentionsSuggestionsActionTypes.CHANGE_STYLES:
      // The position is merged, so an action with only `top` keeps the current `left`.
      return { ...state, styles: { ...state.styles, ...styles } };
    case mentionsSuggestionsActionTypes.IS_SHOW_MENTIONS_SUGGESTIONS:
      // Hiding returns the shared initial object, so old suggestions and the old position can't
      // reappear at the next opening, and hiding twice changes nothing.
      return isShow ? { ...state, isShowSuggestions: true } : initialState;
    case mentionsSuggestionsActionTypes.SET_MENTIONS_SUGGESTIONS:
      // An action without a list empties the suggestions.
      return { ...state, suggestions: suggestions ?? [] };
    default:
      return state;
  }
};
