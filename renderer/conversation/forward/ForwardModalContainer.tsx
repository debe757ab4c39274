/*
 * Connects the forward dialog to the store and renders nothing while `forward` is null. User input
 * becomes slice actions or thunks, and the changed state comes back through the selectors. Two
 * requests start here without a click: the search, after a pause in typing or after an outage, and
 * the check of Drive access, when its key changes.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { checkDriveChatReachAsync } from '../../drive/chat/sendToChats';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { useTypingPause } from '../../foundation/searching/useTypingPause';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import type { AppDispatch } from '../../foundation/store/store';
import { selectRecorderCapabilities, selectSendToChatGrantsAccess } from '../../recorder/recorderSelectors';
import { messageActionsActions as actions } from '../changes/messageActionsSlice';
import { ForwardModal } from './ForwardModal';
import { closeForwardDialog, searchForwardTargets } from './forwardMessage';
import { driveRequestKey } from './forwardState';
import { selectForward, selectForwardVisibility } from './messageActionsSelectors';
import { sendForward } from './sendForward';

const SEARCH_DELAY_MS = 250;

export function ForwardModalContainer() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const forward = useSelector(selectForward);
  const visibility = useSelector(selectForwardVisibility);
  const publicLinksAllowed = useSelector(selectRecorderCapabilities)?.publicLinks === true;
  const grantsAccess = useSelector(selectSendToChatGrantsAccess);
  const atPause = useTypingPause(SEARCH_DELAY_MS);

  // The text goes to the store at once so that the state keeps up with the field, but the search
  // waits until the user has stopped typing for 250 ms. Typing "Bob" quickly thus leads to one
  // search instead of three.
  const onQuery = (query: string) => {
    dispatch(actions.forwardQueryChanged(query));
    atPause(() => void dispatch(searchForwardTargets(query)));
  };
  // After an outage, the search is repeated only if the list is empty. Results that are already
  // shown stay as they are, and nothing is searched during sending.
  const hasFoundNone = forward !== null && !forward.sending && forward.results.length === 0;
  useRetryAfterOutage(() => {
    if (hasFoundNone) void dispatch(searchForwardTargets(forward.query));
  });
  const driveKey = forward ? driveRequestKey(forward) : '';
  // The effect depends on the key and not on `forward`, which is a new object after each change in
  // the store. A change that leaves the key the same, therefore, doesn't start another check.
  useEffect(() => {
    if (driveKey) void dispatch(checkDriveChatReachAsync());
  }, [driveKey, dispatch]);
  // This return must stay below the hooks, because React requires the same hooks in the same order
  // in each render, whether the dialog is open or not.
  if (!forward) return null;
  return (
    <ForwardModal
      // While a screenshot is being sent, the dialog of the next one can replace this one. The new key focuses its search
      // field, so that the name that the user types isn't lost.
      key={JSON.stringify(forward.source)}
      forward={forward}
      onQuery={onQuery}
      onToggle={(target) => dispatch(actions.forwardTargetToggled(target))}
      onNote={(note) => dispatch(actions.forwardNoteChanged(note))}
      visibility={visibility}
      publicLinksAllowed={publicLinksAllowed}
      grantsAccess={grantsAccess}
      onLink={(link) => dispatch(actions.forwardLinkChanged(link))}
      onOpenToChats={(isOn) => dispatch(actions.forwardOpenToChatsChanged(isOn))}
      onSend={() => void dispatch(sendForward())}
      onClose={() => dispatch(closeForwardDialog())}
      onRetryDriveReach={() => void dispatch(checkDriveChatReachAsync())}
    />
  );
}
