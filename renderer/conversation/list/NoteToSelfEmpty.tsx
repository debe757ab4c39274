/*
 * Connects the empty state of the note-to-self chat to the store, so that its link for learning
 * more opens the help page with the current domain and session.
 */
import { useSelector } from 'react-redux';
import { selectDomain, selectSessionId } from '../../auth/authSelectors';
import { noteToSelfHelpPath } from '../../chats/store/noteToSelf';
import { openTenantWebPage } from '../../links/openLink';
import { NoteToSelfEmptyState } from './notices/NoteToSelfEmptyState';

export function NoteToSelfEmpty() {
  const domain = useSelector(selectDomain);
  const sessionId = useSelector(selectSessionId);
  return <NoteToSelfEmptyState onLearnMore={() => openTenantWebPage(noteToSelfHelpPath, domain, sessionId)} />;
}
