import { ProfileImageContainer } from '../../../foundation/controls/ProfileImageContainer';

interface PersonPictureProps {
  name?: string | null;
  photo?: string | null;
}

/** The picture of the author of a row. */
export const PersonPicture = ({ name, photo }: PersonPictureProps) => (
  <ProfileImageContainer name={name || '?'} photo={photo} defaultImage={!photo} svgSize={28} />
);
