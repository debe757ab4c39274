// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { toAskAiAgentPerson } from '../../askAi/chat/toAskAiAgentPerson';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { MentionSuggestionsPopup } from './MentionSuggestionsPopup';
import { mentionsSuggestionsActionTypes as types } from './mentionsSuggestionsReducer';
import { toMentionSuggestion } from './toMentionSuggestions';

// The popup renders its rows whenever there are suggestions, and `isShowSuggestions` only changes
// their visibility, so the icon can be found without opening the popup.
it('suggests Ask AI with its icon, because it has no photo', async () => {
  const account = toAskAiAgentPerson({ id: 99 });
  // The popup passes the person from the people store to each row without a `kind`, so the account
  // must be there as well as among the suggestions.
  store.dispatch(addUpdatePeopleData(account));
  const suggestions = [toMentionSuggestion({ ...account, avatar_url: '' })];
  store.dispatch({ type: types.SET_MENTIONS_SUGGESTIONS, suggestions });
  await pageForTest()(<MentionSuggestionsPopup />);
  expect(document.querySelector('.item svg')?.classList).toContain('lucide-sparkles');
});
