import { Alert, Button, SegmentedControl, TextInput } from '@mantine/core';
import { ExternalLink } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { NotepadPreferencesTab } from '../../aiNotepad/preferences/NotepadPreferencesTab';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { getEditionField, isDesktopBuild } from '../../foundation/identity/appIdentity';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { splitTranslation } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { appearanceOptions } from '../../foundation/utils/choices';
import { TodayPreferencesTab } from '../../home/TodayPreferencesTab';
import type { AppearanceChoice } from '../../modals/settingsPreferenceModal';
import { CapturePreferencesTab } from '../../screencapture/CapturePreferencesTab';
import { toggleAppearance } from '../preferenceActions';
import styles from '../preferences.module.css';
import type { PreferenceHandlers } from '../usePreferenceHandlers';
import { PreferenceSection } from './PreferenceSection';
import { PreferenceSwitch } from './PreferenceSwitch';

interface StateLineProps {
  /** Translation key of a sentence. Its placeholder `place`, such as `mode`, is replaced by the text of `state`. */
  label: string;
  place: string;
  state: string;
  isGood: boolean;
}

function StateLine({ label, place, state, isGood }: StateLineProps) {
  const { before, after } = splitTranslation(label, place);
  return (
    <p>
      {before} <span className={isGood ? styles.on : styles.off}>{translator.__(state)}</span> {after}
    </p>
  );
}

function Startup({ preferences: { isOpenAtLogin }, setOpenAtLogin }: PreferenceHandlers) {
  return (
    <PreferenceSection title="startup_options">
      <StateLine
        label="auto_launch_status"
        place="state"
        state={isOpenAtLogin ? 'auto_launch_on' : 'auto_launch_off'}
        isGood={isOpenAtLogin}
      />
      {!isOpenAtLogin && <Alert color="red">{translator.__('automatic_launch_Messenger_not_enabled_text')}</Alert>}
      <Button size="xs" variant="default" onClick={() => setOpenAtLogin(!isOpenAtLogin)}>
        {translator.__(isOpenAtLogin ? 'disable_auto_launch' : 'enable_auto_launch')}
      </Button>
    </PreferenceSection>
  );
}

function Downloads({ preferences, chooseDownloadFolder, openDownloadFolder }: PreferenceHandlers) {
  return (
    <PreferenceSection title="download_location">
      <div className={styles.folder}>
        <TextInput
          readOnly
          aria-label={translator.__('files_downloaded_following_folder')}
          value={preferences.downloadFolder}
          onClick={chooseDownloadFolder}
        />
        <Button variant="default" onClick={chooseDownloadFolder}>
          {translator.__('change_word')}
        </Button>
      </div>
      <p className={styles.muted}>{translator.__('files_downloaded_following_folder')}</p>
      <button type="button" className={controls.link} onClick={openDownloadFolder}>
        {translator.__('open_folder')} <Icon icon={ExternalLink} size={15} />
      </button>
    </PreferenceSection>
  );
}

function Troubleshooting({ preferences: { logEveryThing }, toggleDebugMode }: PreferenceHandlers) {
  const warning = translator.__('troubleshooting_issues_text').replace('$appName', getEditionField('companyName'));
  return (
    <PreferenceSection title="troubleshooting_options">
      <StateLine
        label="log_mode_status"
        place="mode"
        state={logEveryThing ? 'debug_word' : 'info_word'}
        isGood={!logEveryThing}
      />
      {!logEveryThing && <p className={styles.muted}>{warning}</p>}
      <Button size="xs" variant="default" onClick={toggleDebugMode}>
        {translator.__(logEveryThing ? 'disable_debug_mode' : 'enable_debug_mode')}
      </Button>
    </PreferenceSection>
  );
}

/** The general settings. Features add their own sections here. */
export function GeneralTab({ handlers }: { handlers: PreferenceHandlers }) {
  const dispatch = useDispatch<AppDispatch>();
  const appearance = useSelector((state: RootState) => state.modals.settingsPreferenceModal.appearance);
  const mayChooseStart = useSelector((state: RootState) => state.auth.conf.autoLaunchDesktop === true);
  return (
    <>
      <PreferenceSection title="chat_options">
        <PreferenceSwitch name="clearOpenChat" label="clear_my_open_chats_logout" handlers={handlers} />
        <PreferenceSwitch
          name="hideMutedChats"
          label="hide_muted_chats"
          tip={translator.__('hide_muted_chats_i_tip')}
          handlers={handlers}
        />
        <PreferenceSwitch
          name="isAutoSwitchConvs"
          label="auto_switch_to_convs_with_new_unread_msgs"
          handlers={handlers}
        />
        <PreferenceSwitch name="celebrationEffects" label="celebration_effects" handlers={handlers} />
      </PreferenceSection>
      <PreferenceSection title="appearance">
        <SegmentedControl
          aria-label={translator.__('appearance')}
          value={appearance}
          data={appearanceOptions.map(({ value, title }) => ({ value, label: title }))}
          onChange={(value) => dispatch(toggleAppearance(value as AppearanceChoice))}
        />
      </PreferenceSection>
      <TodayPreferencesTab />
      <NotepadPreferencesTab />
      {isDesktopBuild && <CapturePreferencesTab />}
      {isDesktopBuild && mayChooseStart && <Startup {...handlers} />}
      {isDesktopBuild && <Downloads {...handlers} />}
      <PreferenceSection title="advanced_options">
        <p className={styles.muted}>{translator.__('clear_cache_remove_temporary_storage')}</p>
        <Button size="xs" variant="default" onClick={handlers.clearCache}>
          {translator.__('clear_cache')}
        </Button>
      </PreferenceSection>
      <Troubleshooting {...handlers} />
    </>
  );
}
