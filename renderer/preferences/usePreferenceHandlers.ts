import { useEffect, useMemo, useState } from 'react';
import { useDispatch } from 'react-redux';
import { unfinishedUploadsText } from '../drive/transfers/unfinishedUploads';
import { confirmDialogActions } from '../foundation/dialogs/confirmDialogActions';
import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import type { AppDispatch } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { toggleConnectivityCheckModal } from '../navigation/panelThunks';
import { getLocalPref, type LocalPref, setLocalPref } from './localPref';
import { togglePreferenceModal } from './preferenceActions';

async function pickFolder(current: string): Promise<string | null> {
  try {
    const response = (await platform.ipc.invoke('show-open-dialog', {
      title: translator.__('change_download_location'),
      defaultPath: current,
      buttonLabel: translator.__('select_word'),
      properties: ['openDirectory'],
    })) as { canceled?: boolean; filePaths?: string[] } | null;
    return (!response?.canceled && response?.filePaths?.[0]) || null;
  } catch (failure) {
    log.error('[selectDownloadFolder]', (failure as Error)?.stack);
    return null;
  }
}

export function usePreferenceHandlers() {
  const dispatch = useDispatch<AppDispatch>();
  const [preferences, setPreferences] = useState(getLocalPref);
  const [deliveryNotice, setDeliveryNotice] = useState('');

  // Reads the current value of "start at login", because the user may have changed it in the system's settings.
  useEffect(() => {
    if (!isDesktopBuild) return;
    platform.ipc
      .invoke('get-login-item-setting')
      .then((settings) => {
        const isOpenAtLogin = (settings as { openAtLogin?: boolean } | null)?.openAtLogin === true;
        setLocalPref({ isOpenAtLogin });
        setPreferences(getLocalPref());
      })
      .catch((failure) => log.error('[Preference]', failure?.message));
  }, []);

  const handlers = useMemo(() => {
    /**
     * Stores only the changed settings, because another window or browser tab may have changed other settings in the
     * meantime.
     */
    const change = (changes: Partial<LocalPref>) => {
      setLocalPref(changes);
      setPreferences(getLocalPref());
      if ('hideMutedChats' in changes) dispatchEvent(new Event('hideMutedChatsChanged'));
    };
    return {
      change,
      setOpenAtLogin(isOpenAtLogin: boolean) {
        platform.ipc.send('set-login-item-setting', { openAtLogin: isOpenAtLogin, chosen: true });
        change({ isOpenAtLogin });
      },
      async chooseDownloadFolder() {
        const downloadFolder = await pickFolder(getLocalPref().downloadFolder);
        if (downloadFolder) change({ downloadFolder });
      },
      openDownloadFolder: () => platform.ipc.send('openDownloadFolder', getLocalPref().downloadFolder),
      clearCache() {
        dispatch(togglePreferenceModal(false));
        dispatch((_dispatch, getState) =>
          dispatch(confirmDialogActions.openClearCacheDialog(unfinishedUploadsText(getState()))),
        );
      },
      toggleDebugMode() {
        const logEveryThing = !getLocalPref().logEveryThing;
        change({ logEveryThing });
        KV.logEveryThing = logEveryThing;
      },
      chooseDelivery(deliverNotifVia: LocalPref['deliverNotifVia']) {
        change({ deliverNotifVia });
        const losesSounds = deliverNotifVia === 'action center';
        setDeliveryNotice(losesSounds ? translator.__('win_notif_center_alert_message') : '');
      },
      dismissDeliveryNotice: () => setDeliveryNotice(''),
      openSystemNotifications: () => void platform.shell.openExternal('ms-settings:notifications'),
      checkConnection: () => dispatch(toggleConnectivityCheckModal(true)),
    };
  }, [dispatch]);

  return { ...handlers, preferences, deliveryNotice };
}

export type PreferenceHandlers = ReturnType<typeof usePreferenceHandlers>;
