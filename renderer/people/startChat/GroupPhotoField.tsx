import { type ChangeEvent, type ReactNode, useRef } from 'react';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { translator } from '../../foundation/text/translator';
import { getFileExtension } from '../../foundation/utils/fileTypes';
import { showToast } from '../../foundation/utils/showToast';
import type { GroupIcon } from '../../modals/startChatModal';
import styles from './GroupChatEditModal.module.css';

const PHOTO_SIZE = 112;
const photoExtensions = ['jpg', 'jpeg', 'bmp', 'png'];

interface GroupPhotoFieldProps {
  /** The photo's address, or a data URL for a new file. */
  photoUrl: string;
  iconProps: GroupIcon | null;
  /** True when the dialog should focus this field first. */
  isFocused: boolean;
  /** Shown when there is neither a photo nor an icon. */
  children: ReactNode;
  onChoose: (file: File) => void;
}

function Photo({ photoUrl, iconProps, children }: Omit<GroupPhotoFieldProps, 'onChoose' | 'isFocused'>) {
  if (!iconProps && photoUrl.startsWith('data:')) return <img src={photoUrl} alt="" />;
  if (!iconProps && !photoUrl) return children;
  const icon = iconProps && { ...iconProps, background: iconProps.background_color };
  return <ProfileImageContainer name="?" photo={photoUrl} iconProps={icon ?? undefined} svgSize={PHOTO_SIZE} />;
}

/** Shows a group's photo. A click lets the user choose another one. */
export function GroupPhotoField({ onChoose, isFocused, ...shown }: GroupPhotoFieldProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const take = ({ currentTarget }: ChangeEvent<HTMLInputElement>) => {
    const [file] = currentTarget.files ?? [];
    if (!file) return;
    if (photoExtensions.includes(getFileExtension(file.name).toLowerCase())) onChoose(file);
    else showToast('file_type_not_supported', 'error');
    // The value is cleared, because choosing the same file again would otherwise trigger no event.
    currentTarget.value = '';
  };
  return (
    <div className={styles.photoField}>
      <button
        type="button"
        data-autofocus={isFocused || undefined}
        className={styles.photo}
        data-testid="group-photo"
        onClick={() => chooser.current?.click()}
      >
        <Photo {...shown} />
        <span>{translator.__('change_photo')}</span>
      </button>
      <small>({translator.__('photo_optional')})</small>
      <input ref={chooser} type="file" accept="image/*" hidden data-testid="group-photo-file" onChange={take} />
    </div>
  );
}
