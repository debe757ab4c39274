/*
 * Draws the optional tools of a composer between two dividers. The `show` props decide which tools
 * exist, while `disabled` leaves them visible but turned off. Most tools come from one local
 * helper; the one for scheduling is written out, because it has a menu whose open state belongs to
 * the parent.
 */
import { AudioLines, ChartBar, Clock, HardDrive, type LucideIcon, Video } from 'lucide-react';
import type { ReactNode } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { ComposerTool } from './ComposerTool';
import styles from './ComposerToolbar.module.css';

interface ComposerToolsRowProps {
  showDrive?: boolean;
  showPoll: boolean;
  showSchedule: boolean;
  showVoice: boolean;
  showClip: boolean;
  disabled: boolean;
  /** True from the start of a voice note until it is sent or discarded. */
  voiceActive: boolean;
  onDrive?: () => void;
  onPoll: () => void;
  onVoice: () => void;
  onClip: () => void;
  /**
   * While the row is disabled, the menu is hidden without a call of `onToggle`. If `isOpen` stays
   * true, the menu appears again as soon as the row is enabled.
   */
  schedule: { isOpen: boolean; onToggle: () => void; menu: ReactNode };
}

export function ComposerToolsRow(props: ComposerToolsRowProps) {
  const { showDrive = false, onDrive = () => {}, disabled, voiceActive, schedule } = props;
  const { showPoll, showSchedule, showVoice, showClip } = props;
  // Without this, a row with no tools would still show its two dividers.
  if (!showDrive && !showPoll && !showSchedule && !showVoice && !showClip) return null;
  // `label` is a translation key, not the text itself. The voice note passes its own `isDisabled`,
  // so that no second recording starts during the first.
  const tool = (id: string, label: string, icon: LucideIcon, onClick: () => void, isDisabled = disabled) => (
    <ComposerTool id={id} label={translator.__(label)} onClick={onClick} isDisabled={isDisabled} returnsFocus>
      <Icon icon={icon} />
    </ComposerTool>
  );
  return (
    <>
      <span className={styles.divider} />
      {showDrive && tool('sendbar-drive', 'drive_from_drive', HardDrive, onDrive)}
      {showPoll && tool('sendbar-poll', 'chat_create_poll', ChartBar, props.onPoll)}
      {showSchedule && (
        <>
          <ComposerTool
            id="sendbar-schedule"
            label={translator.__('chat_schedule_message')}
            onClick={schedule.onToggle}
            isDisabled={disabled}
            opensDialog={schedule.isOpen && !disabled}
            returnsFocus
          >
            <Icon icon={Clock} />
          </ComposerTool>
          {!disabled && schedule.menu}
        </>
      )}
      {showVoice &&
        tool('sendbar-voice-note', 'chat_record_voice_note', AudioLines, props.onVoice, disabled || voiceActive)}
      {showClip && tool('sendbar-clip', 'chat_reply_with_clip', Video, props.onClip)}
      <span className={styles.divider} />
    </>
  );
}
