import { whileNotWriting } from '../foundation/meantInput/writing';
import type { RootState } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { showToast } from '../foundation/utils/showToast';
import { isConversationCovered } from './isConversationCovered';
import { shownPanelOf } from './navigationSlice';

const OFFERED_MS = 8000;

type OpenNamed = <Result>(name: string, open: () => Result) => Result | null;

/**
 * For views that must be loaded before they can be opened. Call it when the user makes the request. The returned
 * function opens the view immediately if the user is still waiting. If the user is typing or has gone to another chat,
 * app or panel, it shows a message with an "Open" button and returns null. `isStillThere` is for places other than
 * chats. If the user may already type text for the new view, the request must also go through `awaitView`.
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
