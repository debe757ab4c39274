import { whileNotWriting } from '../foundation/meantInput/writing';
import type { RootState } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { showToast } from '../foundation/utils/showToast';
import { isConversationCovered } from './isConversationCovered';
import { shownPanelOf } from './navigationSlice';

const OFFERED_MS = 8000;

type OpenNamed = <Result>(name: string, open: () => Result) => Result | null;

/**
 * For a view that must be loaded before it can be opened. Call this function when the user requests the view, and call
 * the returned function when the view has loaded. The returned function opens the view if the user is still waiting for
 * it. If the user is typing, or has gone to another chat, app or panel, it shows a message with an "Open" button
 * instead, and returns null. `isStillThere` can return false for other reasons, for example because the user has opened
 * another note. If the user may already type text for the new view, also pass the request to `awaitView`.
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
