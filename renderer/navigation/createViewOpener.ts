import { whileNotWriting } from '../foundation/inputGuard/writing';
import type { RootState } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { showToast } from '../foundation/utils/showToast';
import { isConversationCovered } from './isConversationCovered';
import { shownPanelOf } from './navigationSlice';

const OFFERED_MS = 8000;

type OpenNamed = <Result>(name: string, open: () => Result) => Result | null;

/** Returns a text that changes when the user goes to another chat or panel. */
export const placeOf = ({ navigation }: RootState): string =>
  `${navigation.selectedChatId} ${shownPanelOf(navigation)}`;

/**
 * Prevents a view that was slow to load from interrupting the user. Call this function when the user requests the view,
 * and call the returned function when the view has loaded. If the user has typed or gone elsewhere meanwhile, a message
 * with an "Open" button is shown instead of the view.
 */
export function createViewOpener(getState: () => RootState, isStillThere = () => true): OpenNamed {
  const isIdle = whileNotWriting();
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
