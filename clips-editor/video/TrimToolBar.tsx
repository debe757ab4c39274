/*
 * Draws the bar for trimming a video: a title, a line of text, and buttons to annotate or save.
 * The text is a usage hint until a save runs, then it shows the progress from `savingText`.
 */
import { PencilLine, Scissors } from 'lucide-react';
import { memo } from 'react';
import { Icon } from '../../renderer/foundation/controls/Icon';
import { fillTemplate } from '../../renderer/foundation/text/fillTemplate';
import { translator } from '../../renderer/foundation/text/translator';
import { ActionButton } from '../controls/ActionButton';
import styles from '../controls/bars.module.css';
import { type SaveActions, SaveButtons } from './SaveButtons';
import { type SavePhase, savingText } from './savingText';

interface TrimToolBarProps extends SaveActions {
  /**
   * Read only while `isSaving` is true, together with `keptSeconds`.
   */
  savePhase: SavePhase;
  /** Seconds of video to re-encode, from which the duration of a save is estimated. 0 when nothing was edited. */
  keptSeconds: number;
  onAnnotate: () => void;
}

/**
 * Splitting at `**` puts the marked parts at odd places: `Press **S** now` gives `Press `, `S`, `
 * now`, and place 1 is bold. This also holds if the text starts with a mark, as the first part is
 * then empty. Marks must come in pairs, or the rest of the text turns bold.
 */
function TrimHint() {
  const hint = fillTemplate('clips_editor_trim_hint', {
    keep: translator.__('clips_editor_keep'),
    remove: translator.__('clips_editor_remove'),
  });
  // In the translated text, keys and button names are between `**`. They are shown in bold.
  return hint.split('**').map((part, place) => (place % 2 === 1 ? <b key={part}>{part}</b> : part));
}

export const TrimToolBar = memo((props: TrimToolBarProps) => {
  const { savePhase, keptSeconds, onAnnotate, ...saving } = props;
  // Read from `saving` rather than taken out above, because `SaveButtons` needs it too.
  const { isSaving } = saving;
  return (
    <header className={styles.bar}>
      <h1 className={styles.title}>
        <Icon icon={Scissors} size={16} />
        {translator.__('clips_editor_trim_clip')}
      </h1>
      <p className={styles.hint} role={isSaving ? 'status' : undefined} data-long={!isSaving || undefined}>
        {isSaving ? savingText(savePhase, keptSeconds) : <TrimHint />}
      </p>
      <div className={styles.actions}>
        <ActionButton
          icon={PencilLine}
          text={translator.__('clips_editor_annotate')}
          tip={translator.__('clips_editor_annotate_tip')}
          isBusy={isSaving}
          onClick={onAnnotate}
        />
        <SaveButtons {...saving} mode="trim" />
      </div>
    </header>
  );
});
