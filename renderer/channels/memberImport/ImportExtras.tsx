/*
 * Shows what an imported list brings besides its people: a name, settings and a photo. The parent
 * owns the selection; the checkboxes display it and report changes through `onChange`.
 * `ImportExtras` decides whether there is anything to show, and each part then renders nothing if
 * its own data is absent. For an existing room there are no choices, only a note.
 */
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { MemberImportPreview } from '../../server/chatAdapters/records';
import { ImportSettingChoice } from './ImportSettingChoice';
import { hasImportSettings, type ImportPurpose, type ImportSelection, importListName } from './importSelection';
import { LeftOutRows } from './LeftOutRows';
import styles from './MemberImport.module.css';

export interface ImportChoicesProps {
  review: MemberImportPreview;
  selection: ImportSelection;
  purpose: ImportPurpose;
  /**
   * True when the name of the list must be used, because there are too many people for a group and a channel needs a
   * name.
   */
  nameForced: boolean;
  /**
   * Receives a complete selection, not just the change. So each checkbox spreads the current
   * selection before it sets its own field, otherwise the other choices would be lost.
   */
  onChange: (selection: ImportSelection) => void;
}

function Name({ review, selection, purpose, nameForced, onChange }: ImportChoicesProps) {
  const name = importListName(review);
  if (!name) return null;
  // In a conversation, using the name creates a channel, so users who can't create channels can't
  // tick the box. It then appears unticked even if `useName` is true in the selection.
  // `nameForced` overrides this and shows the box ticked and locked.
  const mayNot = purpose === 'conversation' && !review.conversation.canCreateChannels;
  return (
    <div>
      <label className={styles.choice}>
        <input
          type="checkbox"
          checked={nameForced || (selection.useName && !mayNot)}
          disabled={nameForced || mayNot}
          onChange={({ currentTarget }) => onChange({ ...selection, useName: currentTarget.checked })}
        />
        <span dir="auto">{fillTemplate('chat_import_name_it', { name })}</span>
      </label>
      {purpose === 'conversation' && <p className={styles.note}>{translator.__('chat_import_name_makes_channel')}</p>}
      {review.list.channelNameError && <p className={styles.warning}>{review.list.channelNameError}</p>}
    </div>
  );
}

function Settings({ review: { settings }, selection, onChange }: ImportChoicesProps) {
  if (!settings) return null;
  const quoted = (text: string) => fillTemplate('chat_import_quoted', { text });
  // Label and value are combined only if both exist and differ. "Color" with "Blue" uses both,
  // whereas "Color" with "Color" or with an empty value gives just the quoted "Color". Without a
  // label, the value is quoted. The index serves as the key that `LeftOutRows` needs.
  const left = settings.notCarried.map(({ label, value, reason }, key) => ({
    key,
    text:
      value && value !== label && label
        ? fillTemplate('chat_import_label_value', { label, value })
        : quoted(label || value),
    reason,
  }));
  // The checkbox covers all carried settings together. The settings that can't be used are listed
  // even when none is carried, and start collapsed however few they are.
  return (
    <div>
      {settings.carried.length > 0 && (
        <>
          <label className={styles.choice}>
            <input
              type="checkbox"
              checked={selection.useSettings}
              onChange={({ currentTarget }) => onChange({ ...selection, useSettings: currentTarget.checked })}
            />
            {translator.__('chat_import_use_settings')}
          </label>
          <ul className={styles.settings}>
            {settings.carried.map(({ key, setting, choice }) => (
              <ImportSettingChoice key={key || setting} setting={setting} choice={choice} />
            ))}
          </ul>
        </>
      )}
      <LeftOutRows title="chat_import_not_carried" rows={left} isClosed />
    </div>
  );
}

function Photo({ review: { photo }, selection, onChange }: ImportChoicesProps) {
  if (!photo) return null;
  // A photo that couldn't be loaded leaves nothing to choose, so the reason replaces the checkbox.
  if (photo.status === 'failed') return <p className={styles.warning}>{photo.reason}</p>;
  return (
    <label className={styles.choice}>
      <input
        type="checkbox"
        checked={selection.usePhoto}
        onChange={({ currentTarget }) => onChange({ ...selection, usePhoto: currentTarget.checked })}
      />
      {photo.url && <img className={styles.photo} src={photo.url} alt="" width={32} height={32} />}
      <span>
        {translator.__('chat_import_use_photo')}
        {photo.looksDefault && (
          <small className={styles.says}>{fillTemplate('chat_import_photo_default', { host: photo.host })}</small>
        )}
      </span>
    </label>
  );
}

/** Shows the name, settings and photo of an imported list, and lets the user choose which of them to use. */
export function ImportExtras(props: ImportChoicesProps) {
  const { review, purpose } = props;
  const hasName = importListName(review) !== '';
  // For an existing room, the note appears only if the list has a name or photo. Settings alone
  // don't trigger it.
  if (purpose === 'room') {
    if (!hasName && !review.photo) return null;
    return <p className={styles.note}>{translator.__('chat_import_room_unchanged')}</p>;
  }
  // Without this check, a list that has only people would leave an empty section, since all three
  // parts would render nothing.
  if (!hasName && !review.photo && !hasImportSettings(review)) return null;
  return (
    <section className={styles.extras}>
      <Name {...props} />
      <Settings {...props} />
      <Photo {...props} />
    </section>
  );
}
