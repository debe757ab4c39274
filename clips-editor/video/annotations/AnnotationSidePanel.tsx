/*
 * Places the annotation list above a preview button and three help texts.
 */
import { Pause, Play } from 'lucide-react';
import { translator } from '../../../renderer/foundation/text/translator';
import { ActionButton } from '../../controls/ActionButton';
import styles from '../VideoEditor.module.css';
import { AnnotationList, type AnnotationListProps } from './AnnotationList';

interface AnnotationSidePanelProps extends AnnotationListProps {
  isPlaying: boolean;
  onTogglePlay: () => void;
}

/**
 * The remaining props go to the list unchanged. Wrapping the callbacks here would create new
 * functions on each render and make every row render again.
 */
export function AnnotationSidePanel({ isPlaying, onTogglePlay, ...list }: AnnotationSidePanelProps) {
  // Only the icon shows whether the video is playing. The button's text stays the same.
  return (
    <aside className={styles.side}>
      <AnnotationList {...list} />
      <ActionButton
        icon={isPlaying ? Pause : Play}
        text={translator.__('clips_editor_preview_video')}
        onClick={onTogglePlay}
      />
      {['clips_editor_help_1', 'clips_editor_help_2', 'clips_editor_help_trim'].map((key) => (
        <p key={key} className={styles.help}>
          {translator.__(key)}
        </p>
      ))}
    </aside>
  );
}
