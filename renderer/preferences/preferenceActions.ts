import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { type AppearanceChoice, settingsPreferenceActionTypes as types } from '../modals/settingsPreferenceModal';
import { setLocalPref } from './localPref';
import { resolveNotificationSound } from './notificationSounds';

export const togglePreferenceModal =
  (toggle?: boolean, activeTab?: string): AppThunk =>
  (dispatch, getState) => {
    const isOpen = getState().modals.settingsPreferenceModal.isOpenPreferenceModal;
    dispatch({ type: types.TOGGLE_PREFERENCE_MODAL, toggle: toggle ?? !isOpen, activeTab });
  };

export const setActiveTab = (activeTab: string) => ({ type: types.SET_ACTIVE_TAB, activeTab });

/** Opens the dialog on a tab, or switches to it where the dialog is open. */
export const initPreferenceModal =
  (tab?: string): AppThunk =>
  (dispatch, getState) => {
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

/** Takes over the sounds that the tenant has configured. */
export function setNotificationSoundSettings(
  settings: Partial<Record<'chat' | 'feed' | 'important', SoundSetting>>,
): void {
  try {
    setLocalPref({
      chatNotifSound: resolveNotificationSound('chat', settings.chat?.sound),
      feedNotifSound: resolveNotificationSound('feed', settings.feed?.sound),
      impNotifSound: resolveNotificationSound('important', settings.important?.sound),
    });
  } catch (error) {
    log.error('[settingPreference getNotificationSoundSettings] ', (error as Error).message);
  }
}
