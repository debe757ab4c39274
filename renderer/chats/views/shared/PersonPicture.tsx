/*
 * Draws a person's picture at a fixed size, with "?" for a missing or empty name.
 */
import { ProfileImageContainer } from '../../../foundation/controls/ProfileImageContainer';

interface PersonPictureProps {
  name?: string | null;
  photo?: string | null;
}

export const PersonPicture = ({ name, photo }: PersonPictureProps) => (
  <ProfileImageContainer name={name || '?'} photo={photo} defaultImage={!photo} svgSize={28} />
);
