/*
 * Renders the title field that the note forms share and explains the length limit once the title
 * has reached it.
 */
import { TextInput, type TextInputProps } from '@mantine/core';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { maxMeetingTitleChars } from '../noteText/noteTitles';

/**
 * The remaining props are spread last, so a caller can replace any default set here.
 */
export function NoteTitleInput({ value, ...props }: TextInputProps & { value: string }) {
  // Uses "at least", because `maxLength` restrains typing but not a longer value set by code.
  const isFull = value.length >= maxMeetingTitleChars;
  return (
    <TextInput
      autoComplete="off"
      label={translator.__('ai_notepad_meeting_title_label')}
      maxLength={maxMeetingTitleChars}
      inputWrapperOrder={['label', 'input', 'description', 'error']}
      description={isFull && translateFormat('ai_notepad_title_max_hint', { max: maxMeetingTitleChars })}
      value={value}
      {...props}
    />
  );
}
