/*
 * Creates the actions that open the preferences, select a tab, set the appearance and apply the
 * company's sounds. Actions that read the state or take several steps are thunks. The appearance
 * and the sounds also go to localStorage, whereas opening and tab changes are only dispatched.
 */
import { configSuccess } from '../auth/authCreators';
import { Conf } from '../foundation/config/Conf';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { type AppearanceChoice, settingsPreferenceActionTypes as types } from '../modals/settingsPreferenceModal';
import { setLocalPref } from './localPref';
import { resolveNotificationSound } from './notificationSounds';

export const togglePreferenceModal =
  (toggle?: boolean, activeTab?: string): AppThunk =>
  (dispatch, getState) => {
    const isOpen = getState().modals.settingsPreferenceModal.isOpenPreferenceModal;
    // Without `toggle` the dialog changes to the opposite state. An explicit false still closes
    // it, because `??` replaces only null and undefined.
    dispatch({ type: types.TOGGLE_PREFERENCE_MODAL, toggle: toggle ?? !isOpen, activeTab });
  };

export const setActiveTab = (activeTab: string) => ({ type: types.SET_ACTIVE_TAB, activeTab });

/** Opens the preferences with the given tab. If they are already open, switches to the tab. */
export const initPreferenceModal =
  (tab?: string): AppThunk =>
  (dispatch, getState) => {
    // Must be read before the dispatch that opens the dialog. A dialog that opens now selects the
    // requested tab when it mounts, but one that is already open doesn't repeat that step.
    const wasOpen = getState().modals.settingsPreferenceModal.isOpenPreferenceModal;
    dispatch(togglePreferenceModal(true, tab));
    if (wasOpen && tab) dispatch(setActiveTab(tab));
  };

export const toggleAppearance =
  (value: AppearanceChoice = 'auto'): AppThunk =>
  (dispatch) => {
    localStorage.setItem('appearance', value);
    dispatch({ type: types.TOGGLE_APPEARANCE, value });
  };

interface SoundSetting {
  sound?: string;
}

/** Applies the sounds of the company's configuration. */
export const setNotificationSoundSettings =
  (settings: Partial<Record<'chat' | 'feed' | 'important', SoundSetting>>): AppThunk =>
  (dispatch, getState) => {
    try {
      const chat = resolveNotificationSound('chat', settings.chat?.sound);
      const feed = resolveNotificationSound('feed', settings.feed?.sound);
      const important = resolveNotificationSound('important', settings.important?.sound);
      // Keeps the rest of the current configuration and replaces `notifySounds` as a whole.
      const conf = new Conf({}, { ...getState().auth.conf, notifySounds: { chat, feed, important } });
      conf.Save();
      dispatch(configSuccess(conf));
      // Replaces the three sounds stored on this computer too.
      setLocalPref({ chatNotifSound: chat, feedNotifSound: feed, impNotifSound: important });
    } catch (error) {
      log.error('[settingPreference getNotificationSoundSettings] ', (error as Error).message);
    }
  };

export const preferenceActions = {
  togglePreferenceModal,
  setActiveTab,
  initPreferenceModal,
  toggleAppearance,
  setNotificationSoundSettings,
};
