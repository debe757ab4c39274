import { translator } from '../../foundation/text/translator';
import { ReadyToTakeNotes } from '../meetingAssistant/readiness/ReadyToTakeNotes';
import { NavigationToggle } from '../navigation/NavigationToggle';
import { NotepadPreferencesTab } from '../preferences/NotepadPreferencesTab';
import styles from './NotepadSettingsView.module.css';

/** The notepad's own settings, where its notes are. */
export function NotepadSettingsView({ onShowNav }: { onShowNav?: () => void }) {
  return (
    <section className={styles.settings}>
      <header>
        {onShowNav && <NavigationToggle isShown={false} onToggle={onShowNav} />}
        <h2>{translator.__('ai_notepad_settings')}</h2>
      </header>
      <p>{translator.__('ai_notepad_settings_intro')}</p>
      <ReadyToTakeNotes />
      <NotepadPreferencesTab showHeading={false} explainWhenUnavailable />
    </section>
  );
}
