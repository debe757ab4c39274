/*
 * Draws the strip that announces the next meeting, with a button for taking notes and a menu for
 * choosing a template and copying a message. It keeps no state of its own: what it shows comes
 * from the props, and the user's choices are reported through callbacks. The checked template
 * therefore changes only when the parent passes a new `shape`.
 */
import { Button, Menu, VisuallyHidden } from '@mantine/core';
import { Copy } from 'lucide-react';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translator } from '../../foundation/text/translator';
import { NoteStatusChip } from '../controls/NoteStatusChip';
import type { TemplateChoice } from '../meetingAssistant/prompts/pickTemplateShapeForEvent';
import type { NextMeeting } from '../meetingAssistant/prompts/upcomingRules';
import type { TemplateShape } from '../state/settingsState';
import styles from './UpcomingMeetingStrip.module.css';
import { upcomingWhenLabel } from './upcomingLabels';

interface UpcomingMeetingStripProps {
  next: NextMeeting;
  /**
   * Null leaves the names out of both the tooltip and the text for screen readers.
   */
  attendees: string | null;
  canTakeNotes: boolean;
  /**
   * Takes precedence over `canTakeNotes`: the recording chip is then shown instead of the button.
   */
  takingNotes: boolean;
  /** The selected template for the notes, with the other templates to choose from. Null when there are no templates. */
  shape: TemplateChoice | null;
  /** Says why the transcription model can't be used yet, for example because it is being downloaded. */
  modelProgress: string | null;
  onTakeNotes: () => void;
  /**
   * Receives the ID of the chosen menu item, which can be "auto" as well as a template's ID. It
   * isn't compared with the current choice first.
   */
  onShapeChange: (shape: TemplateShape) => void;
  onCopyMessage: () => void;
}

export function UpcomingMeetingStrip(props: UpcomingMeetingStripProps) {
  const { next, attendees, canTakeNotes, takingNotes, shape, modelProgress, onShapeChange } = props;
  // "auto" comes first, and only if `autoAllowed` is set. With two templates, the menu then offers
  // three choices, otherwise two. When `shape` is null, the list is empty and the whole template
  // section is left out.
  const shapes: Array<{ id: TemplateShape; name: string }> = [
    ...(shape?.autoAllowed ? [{ id: 'auto' as const, name: translator.__('ai_notepad_reshape_auto') }] : []),
    ...(shape?.templates ?? []),
  ];
  // The attendees are visible only in the tooltip, so hidden text repeats them for screen readers.
  // The model's progress appears only if notes can be taken or are being taken.
  return (
    <section className={styles.strip} data-moving-rows="" aria-label={translator.__('ai_notepad_welcome_next_meeting')}>
      <div className={styles.top}>
        <h3 className={controls.panelHeading}>{translator.__('ai_notepad_upcoming_heading')}</h3>
        {takingNotes && <NoteStatusChip status="recording" />}
        {!takingNotes && canTakeNotes && (
          <Button size="compact-xs" onClick={onSingleClick(props.onTakeNotes)}>
            {translator.__('ai_notepad_take_notes')}
          </Button>
        )}
        <ActionsDropdown tooltip label={translator.__('ai_notepad_upcoming_more')} toggleClassName={controls.small}>
          {shape && (
            <>
              <Menu.Label>{translator.__('ai_notepad_shape_menu')}</Menu.Label>
              {shapes.map(({ id, name }) => (
                <ActionsDropdownItem
                  key={id}
                  label={name}
                  isOneOfSeveral
                  checked={id === shape.shape}
                  onClick={() => onShapeChange(id)}
                />
              ))}
              <Menu.Divider />
            </>
          )}
          <ActionsDropdownItem
            icon={<Icon icon={Copy} size={16} />}
            label={translator.__('ai_notepad_copy_consent_message')}
            onClick={props.onCopyMessage}
          />
        </ActionsDropdown>
      </div>
      <p className={styles.meeting} title={[next.title, attendees].filter(Boolean).join('\n')}>
        <span dir="auto">{next.title}</span>
        <small> · {upcomingWhenLabel(next)}</small>
        {attendees && <VisuallyHidden>, {attendees}</VisuallyHidden>}
      </p>
      {modelProgress && (canTakeNotes || takingNotes) && <p className={styles.progress}>{modelProgress}</p>}
    </section>
  );
}
