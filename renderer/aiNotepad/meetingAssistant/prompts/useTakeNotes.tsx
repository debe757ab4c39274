import { type ReactNode, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../../../foundation/store/store';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';
import { selectConsentNoticeRequired, selectConsentNoticeText } from '../../selectors/captureSelectors';
import { consentMessageText, copyConsentMessage } from '../../upcoming/consentMessage';
import { ConsentAskDialog } from './ConsentAskDialog';
import { takeNotesForMeeting } from './takeNotesForMeeting';

interface TakeNotes {
  takeNotes: (meeting: UpcomingMeeting) => void;
  /** Dialog that asks the user to inform the other people in the call. The caller must render it. */
  consentAsk: ReactNode;
}

/**
 * Starts to take notes of a meeting. If the company requires it, a dialog first asks the user to inform the other
 * participants.
 */
export function useTakeNotes(): TakeNotes {
  const dispatch: AppDispatch = useDispatch();
  const isNoticeRequired = useSelector(selectConsentNoticeRequired);
  const noticeText = useSelector(selectConsentNoticeText);
  const [asked, setAsked] = useState<UpcomingMeeting | null>(null);
  const start = (meeting: UpcomingMeeting) => void dispatch(takeNotesForMeeting(meeting, { openCallLink: true }));

  async function confirm(): Promise<void> {
    setAsked(null);
    await copyConsentMessage();
    if (asked) start(asked);
  }

  return {
    takeNotes: (meeting) => (isNoticeRequired ? setAsked(meeting) : start(meeting)),
    consentAsk: (
      <ConsentAskDialog
        isOpen={asked !== null}
        noticeText={noticeText}
        message={consentMessageText()}
        onConfirm={() => void confirm()}
        onCancel={() => setAsked(null)}
      />
    ),
  };
}
