// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { mentionsSuggestionsReducer } from './mentionsSuggestionsReducer';

// The popup starts open, with a row and a position other than zero, so each expected value can
// only come from a reset.
it('clears the suggestions when the mention popup is closed', () => {
  const shown = { suggestions: [1], styles: { top: 5, left: 5 }, isShowSuggestions: true };
  const hidden = mentionsSuggestionsReducer(shown, { type: 'IS_SHOW_MENTIONS_SUGGESTIONS', isShow: false } as never);
  expect(hidden).toEqual({ suggestions: [], styles: { top: 0, left: 0 }, isShowSuggestions: false });
});
