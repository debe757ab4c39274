/*
 * Renders a row of icon buttons for the network check, the start at login and the preferences. The
 * network light is derived from the server statuses in the store, while the start-at-login state
 * is local and comes from the main process over IPC. Clicks either dispatch to the store or, for
 * the start at login, also send the new setting to the main process.
 */
import { Tooltip } from '@mantine/core';
import { Globe, type LucideIcon, Power, Settings } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import { noticeActions } from '../../foundation/dialogs/noticeActions';
import { platform } from '../../foundation/platform/platform';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { toggleConnectivityCheckModal } from '../../navigation/panelThunks';
import { togglePreferenceModal } from '../../preferences/preferenceActions';
import styles from './Login.module.css';

type Light = 'on' | 'off' | 'neutral';

interface HeaderButtonProps {
  icon: LucideIcon;
  label: string;
  light: Light;
  onClick: () => void;
}

function HeaderButton({ icon, label, light, onClick }: HeaderButtonProps) {
  return (
    <Tooltip label={label}>
      <button type="button" className={styles.headerButton} data-light={light} aria-label={label} onClick={onClick}>
        <Icon icon={icon} size={17} />
      </button>
    </Tooltip>
  );
}

/**
 * A single failure outweighs everything else: 'connected' with 'connect_failed' gives 'off'. 'on'
 * needs both servers, so 'connected' with 'idle' gives 'neutral'.
 */
function selectNetworkLight({ navigation }: RootState): Light {
  const statuses = [navigation.appServerStatus, navigation.socketServerStatus];
  if (statuses.includes('connect_failed')) return 'off';
  return statuses.every((status) => status === 'connected') ? 'on' : 'neutral';
}

/**
 * Starts as off and is corrected when the main process answers. A failed request, or an answer
 * other than true, leaves it off.
 */
function useStartAtLogin() {
  const [isOn, setIsOn] = useState(false);
  useEffect(() => {
    platform.ipc
      .invoke('get-login-item-setting', 'openAtLogin')
      .then((response) => setIsOn(response === true))
      .catch(() => {});
  }, []);
  const set = (openAtLogin: boolean) => {
    // `send` returns no answer, so the local state is set right away without a confirmation that
    // the setting was applied.
    platform.ipc.send('set-login-item-setting', { openAtLogin, chosen: true });
    setIsOn(openAtLogin);
  };
  return [isOn, set] as const;
}

/** Settings that are available before the sign-in. */
export function LoginHeader() {
  const dispatch = useDispatch<AppDispatch>();
  const domain = useSelector((state: RootState) => state.auth.domain);
  // Null and undefined count as allowed, so the button also appears while no company configuration
  // has set this field.
  const mayStartAtLogin = useSelector((state: RootState) => state.auth.conf.autoLaunchDesktop ?? true);
  const networkLight = useSelector(selectNetworkLight);
  const [startsAtLogin, setStartsAtLogin] = useStartAtLogin();

  // The check needs a company address. Without one, the user is asked to enter it instead.
  const checkNetwork = () =>
    domain
      ? dispatch(toggleConnectivityCheckModal(true))
      : dispatch(
          noticeActions.dialogue({
            title: translator.__('network'),
            message: translator.__('please_enter_the_domain_url'),
          }),
        );

  const flipStartAtLogin = () => {
    setStartsAtLogin(!startsAtLogin);
    // `startsAtLogin` still holds the value from before the click in this render, so true means
    // that it has just been switched off.
    const colour = startsAtLogin ? 'var(--danger)' : 'var(--success-text)';
    const word = translator.__(startsAtLogin ? 'auto_launch_off' : 'auto_launch_on');
    // The state word is wrapped in markup for its colour, which is why the dialogue is opened with
    // `html: true`.
    const message = translateFormat('auto_launch_status', { state: `<b style="color: ${colour}">${word}</b>` });
    dispatch(noticeActions.dialogue({ title: translator.__('info_word'), message, html: true }));
  };

  return (
    <footer className={styles.header}>
      <HeaderButton icon={Globe} label={translator.__('network')} light={networkLight} onClick={checkNetwork} />
      {mayStartAtLogin && (
        <HeaderButton
          icon={Power}
          label={translator.__('startup')}
          light={startsAtLogin ? 'on' : 'off'}
          onClick={flipStartAtLogin}
        />
      )}
      <HeaderButton
        icon={Settings}
        label={translator.__('settings_word')}
        light="neutral"
        onClick={() => dispatch(togglePreferenceModal())}
      />
    </footer>
  );
}
