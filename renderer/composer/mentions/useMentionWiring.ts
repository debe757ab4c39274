/*
 * Connects a message input to the mention state in the store. The state is shared by all inputs
 * that use this hook, while the actions belong to the given room. Rows requested through
 * `getMentionsSuggestions` come back as new props from the store, not as a return value.
 */
import { useMemo } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { MentionWiring } from '../input/RichTextInput';
import {
  changeStylesMentions,
  getMentionsSuggestionsListAsync,
  showMentionsSuggestions,
} from './mentionsSuggestionsActions';

export const mapMentionState = ({ mentionsSuggestions, auth }: RootState) => ({
  suggestions: mentionsSuggestions.suggestions as MentionWiring['suggestions'],
  suggestedFor: mentionsSuggestions.suggestedFor,
  isShowSuggestions: mentionsSuggestions.isShowSuggestions,
  styles: mentionsSuggestions.styles,
  // The mention key of a user is their ID.
  selfMentionKey: auth.currentUserId == null ? null : String(auth.currentUserId),
});

/** Returns the mention props of an input. `roomId` is the room that the message is written for. */
export function useMentionWiring(roomId: string | number | null | undefined): MentionWiring {
  const dispatch = useDispatch<AppDispatch>();
  // `mapMentionState` builds a new object on each call, so without `shallowEqual` every store
  // change would render the input again.
  const state = useSelector(mapMentionState, shallowEqual);
  const actions = useMemo(
    () => ({
      showMentionsSuggestions: (isShow: boolean) => void dispatch(showMentionsSuggestions(isShow)),
      changeStylesMentions: (styles: { top: string; left: string }) => void dispatch(changeStylesMentions(styles)),
      getMentionsSuggestions: (query: string, trigger: '@' | '#') => {
        // Without a room, nothing is requested and the current suggestions stay.
        if (roomId) void dispatch(getMentionsSuggestionsListAsync(query, roomId, trigger));
      },
    }),
    [dispatch, roomId],
  );
  return { isSuggestionsEnable: true, ...state, ...actions };
}
