import { useSelector } from 'react-redux';
import { selectShownMeeting } from '../../aiNotepad/selectors/meetingSelectors';
import { lazyView } from '../lazyView';

const NotepadPanel = lazyView(async () => (await import('../../aiNotepad/panel/NotepadPanel')).NotepadPanel);

export function NotepadPanelHost() {
  return <NotepadPanel selectedMeeting={useSelector(selectShownMeeting) ?? null} />;
}
