/*
 * Renders a button that is disabled until its form is ready and again while the form is saving,
 * when a spinner appears and the label changes.
 */
import { Button } from '@mantine/core';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';

interface MakeNoteButtonProps {
  /**
   * Translation key, not the translated text.
   */
  label: string;
  isReady: boolean;
  isBusy: boolean;
  onClick: () => void;
}

export const MakeNoteButton = ({ label, isReady, isBusy, onClick }: MakeNoteButtonProps) => (
  <Button disabled={!isReady || isBusy} leftSection={isBusy && <Spinner size={14} />} onClick={onClick}>
    {translator.__(isBusy ? 'ai_notepad_saving' : label)}
  </Button>
);
