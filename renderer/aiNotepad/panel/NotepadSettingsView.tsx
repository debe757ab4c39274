/*
 * Renders the notepad's settings page, which takes the place of the list and the note, with the
 * readiness state above the preferences.
 */
import { NavigationToggle } from '../../foundation/places/NavigationToggle';
import { translator } from '../../foundation/text/translator';
import { ReadyToTakeNotes } from '../meetingAssistant/readiness/ReadyToTakeNotes';
import { NotepadPreferencesTab } from '../preferences/NotepadPreferencesTab';
import styles from './NotepadSettingsView.module.css';

/**
 * The parent passes onShowNav only while the navigation is hidden, so its presence alone decides
 * whether the button appears.
 */
export function NotepadSettingsView({ onShowNav }: { onShowNav?: () => void }) {
  return (
    <section className={styles.settings}>
      <header>
        {onShowNav && (
          <NavigationToggle isShown={false} label={translator.__('ai_notepad_show_nav')} onToggle={onShowNav} />
        )}
        <h1>{translator.__('ai_notepad_settings')}</h1>
      </header>
      <p>{translator.__('ai_notepad_settings_intro')}</p>
      <ReadyToTakeNotes />
      <NotepadPreferencesTab showHeading={false} explainWhenUnavailable />
    </section>
  );
}
