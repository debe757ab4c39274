/*
 * Shows the preferences in a dialog with vertical tabs and offers only the tabs that suit the
 * build, the sign-in and the recorder. The active tab is kept in the Redux state: the dialog sets
 * it on opening, a click on a tab dispatches the new ID, and the same ID picks the panel. The
 * panels that take `handlers` share one set of them. Closing also goes through the store.
 */
import { Tabs } from '@mantine/core';
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../foundation/controls/useReturnFocus';
import { Dialog } from '../foundation/dialogs/Dialog';
import { isDesktopBuild } from '../foundation/identity/buildKind';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { RecorderPreferencesTabContainer } from '../recorder/preferences/RecorderPreferencesTabContainer';
import { selectRecorderEnabled } from '../recorder/recorderSelectors';
import { AboutTab } from '../updates/AboutTab';
import { setActiveTab, togglePreferenceModal } from './preferenceActions';
import styles from './preferences.module.css';
import { preferenceTabs } from './preferenceTabs';
import { preferenceTitle } from './preferenceTitle';
import { ShortcutsTab } from './shortcuts/ShortcutsTab';
import { ConnectionTab } from './tabs/ConnectionTab';
import { GeneralTab } from './tabs/GeneralTab';
import { NotificationsTab } from './tabs/NotificationsTab';
import { usePreferenceHandlers } from './usePreferenceHandlers';

/**
 * The order here is the order on the screen and differs from that of the IDs: the recorder has '6'
 * but comes before the connection with '4'. A tab without `needs` is shown in every case.
 */
const tabs: [id: string, labelKey: string, needs?: 'host' | 'person' | 'recorder'][] = [
  [preferenceTabs.general, 'general_word'],
  [preferenceTabs.notifications, 'notifications_word', 'person'],
  [preferenceTabs.shortcuts, 'shortcuts_word', 'host'],
  [preferenceTabs.recorder, 'recorder_preferences_tab', 'recorder'],
  [preferenceTabs.connection, 'connection_word'],
  [preferenceTabs.about, 'about_word'],
];

/** The preferences dialog. It can also be opened before the sign-in. */
export function Preference() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const handlers = usePreferenceHandlers();
  // `openOnTab` is the tab requested for the opening, and `activeTab` is the one shown now.
  const { activeTab, openOnTab } = useSelector((state: RootState) => state.modals.settingsPreferenceModal);
  const isLoggedIn = useSelector((state: RootState) => state.auth.isLoggedIn);
  const hasRecorder = useSelector(selectRecorderEnabled);
  const networkName = useSelector((state: RootState) => state.auth.conf.brandingNetworkName);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the requested tab is selected only when the dialog opens
  useEffect(() => {
    // Replaces the tab left over from the last opening. This runs once per mount, so a request
    // made while the dialog is open must dispatch `setActiveTab` itself, as `initPreferenceModal`
    // does.
    dispatch(setActiveTab(openOnTab ?? preferenceTabs.general));
  }, []);

  // In a browser before the sign-in, all three are false, which leaves the general, connection and
  // about tabs.
  const isOffered = { host: isDesktopBuild, person: isLoggedIn, recorder: isLoggedIn && hasRecorder };
  // These are only elements. A panel's component runs when `activeTab` selects it below.
  const panels: Record<string, React.ReactNode> = {
    [preferenceTabs.general]: <GeneralTab handlers={handlers} />,
    [preferenceTabs.notifications]: <NotificationsTab handlers={handlers} />,
    [preferenceTabs.shortcuts]: <ShortcutsTab />,
    [preferenceTabs.connection]: <ConnectionTab handlers={handlers} />,
    [preferenceTabs.recorder]: <RecorderPreferencesTabContainer />,
    [preferenceTabs.about]: <AboutTab fullName={preferenceTitle(networkName)} />,
  };
  // The `|| undefined` keeps `data-autofocus` off the other tabs, since React would write false as
  // the text "false". The `key` on the panel makes React mount a new one for each tab, so no state
  // carries over.
  return (
    <Dialog
      opened
      isPassing
      size={780}
      closeOnClickOutside={false}
      title={translator.__('preferences_word')}
      onClose={() => dispatch(togglePreferenceModal(false))}
    >
      <div className={styles.dialog}>
        <Tabs
          className={styles.tabs}
          classNames={{ tabLabel: styles.tabLabel }}
          orientation="vertical"
          variant="pills"
          keepMounted={false}
          value={activeTab}
          onChange={(tab) => tab && dispatch(setActiveTab(tab))}
        >
          <Tabs.List className={styles.list}>
            {tabs
              .filter(([, , needs]) => !needs || isOffered[needs])
              .map(([id, labelKey]) => (
                <Tabs.Tab key={id} value={id} data-autofocus={id === activeTab || undefined}>
                  {translator.__(labelKey)}
                </Tabs.Tab>
              ))}
          </Tabs.List>
          <Tabs.Panel key={activeTab} value={activeTab} className={styles.panel}>
            {panels[activeTab]}
          </Tabs.Panel>
        </Tabs>
      </div>
    </Dialog>
  );
}
