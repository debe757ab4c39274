import type { Reducer } from '@reduxjs/toolkit';

export const mentionsSuggestionsActionTypes = {
  CHANGE_STYLES: 'CHANGE_STYLES',
  IS_SHOW_MENTIONS_SUGGESTIONS: 'IS_SHOW_MENTIONS_SUGGESTIONS',
  SET_MENTIONS_SUGGESTIONS: 'SET_MENTIONS_SUGGESTIONS',
} as const;

interface MentionsSuggestionsState {
  suggestions: unknown[];
  /** The word that the suggestions were found for, for example @ana. */
  suggestedFor?: string;
  /** Position of the mention popup. */
  styles: { top: number; left: number };
  isShowSuggestions: boolean;
}

const initialState: MentionsSuggestionsState = {
  suggestions: [],
  styles: { top: 0, left: 0 },
  isShowSuggestions: false,
};

export const mentionsSuggestionsReducer: Reducer<MentionsSuggestionsState> = (state = initialState, action) => {
  const { styles, isShow, suggestions, suggestedFor } = action as unknown as {
    styles?: Partial<MentionsSuggestionsState['styles']>;
    isShow?: boolean;
    suggestions?: unknown[];
    suggestedFor?: string;
  };
  switch (action.type) {
    case mentionsSuggestionsActionTypes.CHANGE_STYLES:
      return { ...state, styles: { ...state.styles, ...styles } };
    case mentionsSuggestionsActionTypes.IS_SHOW_MENTIONS_SUGGESTIONS:
      if (!isShow) return initialState;
      // Suggestions that arrived while the popup was closed belong to another word or another chat, so they are
      // cleared.
      return state.isShowSuggestions ? state : { ...initialState, styles: state.styles, isShowSuggestions: true };
    case mentionsSuggestionsActionTypes.SET_MENTIONS_SUGGESTIONS:
      return { ...state, suggestions: suggestions ?? [], suggestedFor };
    default:
      return state;
  }
};
