/*
 * Puts a heading, and a button to show the navigation if it is hidden, above the user's action
 * items.
 */
import { NavigationToggle } from '../../foundation/places/NavigationToggle';
import { AppNav } from '../../foundation/session/AppNav';
import { translator } from '../../foundation/text/translator';
import styles from './MyActionItems.module.css';
import { MyActionItemsContainer } from './MyActionItemsContainer';

interface MyActionItemsSurfaceProps {
  /** Undefined while the navigation is visible. */
  onShowNav?: () => void;
  /**
   * Passed on to the container, which calls it after it has selected the note of an action item.
   */
  onAfterNavigateToMeeting?: () => void;
}

export function MyActionItemsSurface({ onShowNav, onAfterNavigateToMeeting }: MyActionItemsSurfaceProps) {
  // Without this flag, the container isn't mounted either, so no action items are loaded from
  // here.
  if (!AppNav.Get().useAiNotepad) return null;
  return (
    <>
      <header className={styles.header}>
        {onShowNav && (
          <NavigationToggle isShown={false} label={translator.__('ai_notepad_show_nav')} onToggle={onShowNav} />
        )}
        <h2>{translator.__('ai_notepad_tab_my_action_items')}</h2>
      </header>
      <MyActionItemsContainer onAfterNavigateToMeeting={onAfterNavigateToMeeting} />
    </>
  );
}
