/*
 * Shows the current profile photo with buttons to delete it or to choose an image, and switches to
 * a cropping view once the chosen file has been read. The file becomes a data URL for `CropPic`,
 * which reports its progress and result through `setCropped`. The save button doesn't upload
 * anything directly: it sets `isSaving`, and an effect hands over the crop as soon as there is
 * one. Uploading, deleting and closing are left to the parent.
 */
import { Button } from '@mantine/core';
import { Trash2 } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import { readFileAsDataURL } from '../../foundation/utils/dataUrls';
import { showToast } from '../../foundation/utils/showToast';
import type { Person } from '../../server/chatAdapters/records';
import { CropPic } from './CropPic';
import styles from './ownProfileDialogs.module.css';

interface ChangeProfilePhotoModalProps {
  person: Partial<Person>;
  onUpload: (photo: File) => void;
  onDelete: () => void;
  onClose: () => void;
}

const sayInvalid = () => showToast('invalid_image_please_try_again', 'error');

export function ChangeProfilePhotoModal(props: ChangeProfilePhotoModalProps) {
  const { person, onUpload, onDelete, onClose } = props;
  // A photo marked as the default image counts as none. The first view then offers "Cancel" in
  // place of "Delete".
  const hasPhoto = Boolean(person.photo) && !person.hasDefaultImage;
  const chooser = useRef<HTMLInputElement>(null);
  const [chosen, setChosen] = useState<string | null>(null);
  /** Undefined while the photo is being cropped, which can take a second. Null when this has failed. */
  const [cropped, setCropped] = useState<File | null>();
  const [isSaving, setSaving] = useState(false);
  // Goes back to the first view after a failed read or an unusable image. Resetting `cropped` and
  // `isSaving` as well keeps an old crop or a waiting save from being applied to the next image.
  const forget = () => {
    setChosen(null);
    setCropped(undefined);
    setSaving(false);
    sayInvalid();
  };
  // As an effect event, this calls the latest `onUpload` without being a dependency, so a new
  // callback from the parent doesn't run the effect below again.
  const upload = useEffectEvent((photo: File | null) => (photo ? onUpload(photo) : sayInvalid()));
  useEffect(() => {
    // When the user saves during a crop, `cropped` is undefined and the button keeps showing its
    // loading state. The effect runs again when a file or null arrives. Clearing `isSaving` makes
    // each click on the button lead to at most one upload.
    if (!isSaving || cropped === undefined) return;
    setSaving(false);
    upload(cropped);
  }, [isSaving, cropped]);
  const choose = (file: File | undefined) => {
    // The file is undefined when the selection is empty, and the current view then stays as it is.
    if (file) readFileAsDataURL(file).then(setChosen, forget);
  };
  const cancel = (
    <Button variant="default" onClick={onClose}>
      {translator.__('cancel_word')}
    </Button>
  );
  return (
    <Dialog opened onClose={onClose} closeOnClickOutside={false} title={translator.__('change_profile_photo')}>
      {chosen ? (
        <>
          <CropPic src={chosen} setCroppedImageObj={setCropped} setFileChange={forget} />
          <div className={dialogStyles.buttons}>
            {cancel}
            <Button loading={isSaving} onClick={() => setSaving(true)}>
              {translator.__('save_profile_photo')}
            </Button>
          </div>
        </>
      ) : (
        <>
          <div className={styles.photo}>
            <ProfileImageContainer
              name={person.name}
              photo={person.originalProfilePhoto || person.photo}
              iconProps={person.iconProps as never}
              defaultImage={person.hasDefaultImage}
              svgSize={250}
              isCurrentUser
            />
          </div>
          <div className={dialogStyles.buttons}>
            {hasPhoto ? (
              <Button variant="default" leftSection={<Icon icon={Trash2} size={16} />} onClick={onDelete}>
                {translator.__('delete_word')}
              </Button>
            ) : (
              cancel
            )}
            <Button data-autofocus onClick={() => chooser.current?.click()}>
              {translator.__('upload_an_image')}
            </Button>
          </div>
          <input
            ref={chooser}
            type="file"
            accept="image/*"
            hidden
            onChange={({ currentTarget }) => choose(currentTarget.files?.[0])}
          />
        </>
      )}
    </Dialog>
  );
}
