/*
 * Text box shared by comments and replies, which grows with its content between the given row
 * counts and stops at 4000 characters.
 */
import { Textarea } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import { sendOnEnter } from './sendOnEnter';

const LONGEST_COMMENT = 4000;

interface CommentFieldProps {
  /** Translation key of the placeholder. */
  placeholder: string;
  minRows: number;
  maxRows: number;
  autoFocus?: boolean;
  value: string;
  onChange: (text: string) => void;
  onSend: () => void;
}

/**
 * `onChange` and `onSend` are taken out here because the rest is spread last onto the Textarea and
 * would override the wrapped handlers.
 */
export function CommentField({ placeholder, onChange, onSend, ...field }: CommentFieldProps) {
  const words = translator.__(placeholder);
  return (
    <Textarea
      autosize
      maxLength={LONGEST_COMMENT}
      dir="auto"
      aria-label={words}
      placeholder={words}
      onChange={({ currentTarget }) => onChange(currentTarget.value)}
      onKeyDown={sendOnEnter(onSend)}
      {...field}
    />
  );
}
