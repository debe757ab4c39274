import { useMemo } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { MentionWiring } from '../input/RichTextInput';
import {
  changeStylesMentions,
  getMentionsSuggestionsListAsync,
  showMentionsSuggestions,
} from './mentionsSuggestionsActions';

/** The state of the mention popup as inputs take it. */
export const mapMentionState = ({ mentionsSuggestions, auth }: RootState) => ({
  suggestions: mentionsSuggestions.suggestions as MentionWiring['suggestions'],
  suggestedFor: mentionsSuggestions.suggestedFor,
  isShowSuggestions: mentionsSuggestions.isShowSuggestions,
  styles: mentionsSuggestions.styles,
  // Mentions of people are known by the person's id.
  selfMentionKey: auth.currentUserId == null ? null : String(auth.currentUserId),
});

/** What an input takes for its mention suggestions; `roomId` is the room that is written to. */
export function useMentionWiring(roomId: string | number | null | undefined): MentionWiring {
  const dispatch = useDispatch<AppDispatch>();
  const state = useSelector(mapMentionState, shallowEqual);
  const actions = useMemo(
    () => ({
      showMentionsSuggestions: (isShow: boolean) => void dispatch(showMentionsSuggestions(isShow)),
      changeStylesMentions: (styles: { top: string; left: string }) => void dispatch(changeStylesMentions(styles)),
      getMentionsSuggestions: (query: string, trigger: '@' | '#') => {
        if (roomId) void dispatch(getMentionsSuggestionsListAsync(query, roomId, trigger));
      },
    }),
    [dispatch, roomId],
  );
  return { isSuggestionsEnable: true, ...state, ...actions };
}
