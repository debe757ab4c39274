import type { AppThunk } from '../../foundation/store/store';
import { deliverMenuCommand } from '../../navigation/menuCommands';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { selectChatId } from '../../navigation/selectChatId';
import { setChatSearchString } from '../lifecycle/chatUpdates';
import { openChat } from '../lifecycle/openChat';
import { chatNavigationActions } from '../navigation/chatNavigationActions';
import { unfoldForSearch } from '../panel/clearChatSearch';
import type { SendTarget } from './switcherTargets';

const openNote =
  (noteId: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const { openNoteInPanel } = await import('../../aiNotepad/opening/openNoteInPanel');
    // The note's editor doesn't get the keyboard focus. There, the switcher's shortcut adds a link, so a user who wants to go
    // on to another note would type its name into this link.
    await dispatch(openNoteInPanel(noteId));
  };

/** Opens the note or the conversation. For a person without a conversation, starts one. */
export const jumpTo =
  ({ noteId, chatId, userId }: SendTarget): AppThunk =>
  (dispatch) => {
    if (noteId) void dispatch(openNote(noteId));
    else if (chatId) dispatch(selectChatId(chatId));
    else if (userId) dispatch(openChat(userId, false));
  };

export const searchChatsFor =
  (text: string): AppThunk =>
  (dispatch) => {
    dispatch(navigation.toggleChatNavigationPanel(true));
    dispatch(chatNavigationActions.clearChatSearchScope());
    dispatch(setChatSearchString(text));
    dispatch(unfoldForSearch());
    deliverMenuCommand('chat.find');
  };
