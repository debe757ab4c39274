/*
 * Shows a card for the document from which the open note was made and connects its two buttons to
 * the store. Viewing opens the PDF viewer inside the app, while downloading runs a thunk that
 * hands the URL to the browser.
 */
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { togglePdfViewerModal } from '../../modals/pdfViewerModal';
import { analyticsMeetingId } from '../analyticsMeetingId';
import { selectShownMeeting } from '../selectors/meetingSelectors';
import { mediaKindOf } from './mediaKindOf';
import { openSourceMediaAsync } from './openSource';
import { SourceDocumentCard } from './SourceDocumentCard';

/** Returns the file name in a URL, or null when there is none. */
function fileNameOfAddress(address: string | null | undefined): string | null {
  if (!address) return null;
  try {
    // A relative URL needs a base to be parsed.
    const segment = new URL(address, 'https://placeholder.invalid').pathname.split('/').filter(Boolean).at(-1) ?? '';
    // `/files/My%20plan.pdf?x=1` gives `My plan.pdf`, because the query isn't part of the path.
    // `/files/123` gives null, since a last part without a dot is taken for an ID rather than a
    // name.
    return segment.includes('.') ? decodeURIComponent(segment) : null;
  } catch {
    // Reached for a URL that can't be parsed and for a malformed percent escape, on which
    // `decodeURIComponent` throws.
    return null;
  }
}

/** The document from which the open note was created. Shows nothing for a recording. */
export function MeetingSourceDocument() {
  const dispatch: AppDispatch = useDispatch();
  const meeting = useSelector(selectShownMeeting);
  const kind = mediaKindOf(meeting?.recording);
  // Past this check, `kind` can only be one of the two values that the card accepts.
  if (!meeting || !kind || kind === 'audio') return null;
  const { id, recording } = meeting;
  const url = recording?.url;
  const fileName = fileNameOfAddress(url);
  function view(): void {
    // The card is shown even if the recording has no URL, so a click can arrive with nothing to
    // open.
    if (!url) return;
    trackAnalyticsEvent({ event: 'source_document_opened' }, { meeting_id: analyticsMeetingId(id) });
    const name = fileName ?? '';
    dispatch(togglePdfViewerModal(true, url, name, '', '', { downloadUrl: url, name }));
  }
  return (
    <SourceDocumentCard
      kind={kind}
      fileName={fileName}
      isPdf={recording?.content_type?.toLowerCase() === 'application/pdf'}
      onView={view}
      onDownload={() => void dispatch(openSourceMediaAsync(id, { download: true }))}
    />
  );
}
