import { whileNotWriting } from '../foundation/meantInput/writing';
import type { RootState } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { showToast } from '../foundation/utils/showToast';
import { isConversationCovered } from './isConversationCovered';
import { shownPanelOf } from './navigationSlice';

const OFFERED_MS = 8000;

type OpenNamed = <Result>(name: string, open: () => Result) => Result | null;

/**
 * For what a person asks for and a server has to find first. Called when they ask, it gives what opens the answer: at once
 * if they still wait for it. Whoever writes by then, or has gone to another chat or app, or to a panel that covers the chat,
 * is offered it instead, and the caller gets null. `isStillThere` is for places that are no chats.
 * Where they may write to what is coming already, the request itself goes through `awaitView`.
 */
export function whileAwaited(getState: () => RootState, isStillThere = () => true): OpenNamed {
  const isIdle = whileNotWriting();
  const placeOf = ({ navigation }: RootState) => `${navigation.selectedChatId} ${shownPanelOf(navigation)}`;
  const place = placeOf(getState());
  const wasCovered = isConversationCovered(getState());
  return (name, open) => {
    const isElsewhere = placeOf(getState()) !== place || (isConversationCovered(getState()) && !wasCovered);
    if (isIdle() && isStillThere() && !isElsewhere) return open();
    const action = { label: 'chat_open', onClick: () => void open() };
    showToast(fillTemplate('chat_ready_to_open', { name }), 'info', { autoClose: OFFERED_MS, action });
    return null;
  };
}
