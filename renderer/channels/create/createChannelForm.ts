import { cutText } from '../../../common/cutText';
import type { PickerPerson } from '../../people/picker/PeoplePicker';
import type { PermissionCodes } from '../../server/chatAdapters/records';
import type { NewChannel } from '../../server/chatService/channels';
import type { ChosenLook } from '../ChannelAvatarPicker';
import type { ChannelGroup } from '../createChannel';
import type { ImportResult } from '../memberImport/importOutcome';

export const CHANNEL_NAME_LENGTH = 80;
export const CHANNEL_TOPIC_LENGTH = 500;

/** Selected people, the members of another room, or a group of the company's directory. */
export type MemberSource = 'people' | 'copy' | 'group';

/** B: everybody may post. G: only the channel's admins. */
export type Posting = 'B' | 'G';

export interface CreateChannelForm {
  name: string;
  topic: string;
  isPublic: boolean;
  posting: Posting;
  source: MemberSource;
  people: readonly PickerPerson[];
  group: ChannelGroup | null;
  /**
   * Settings from an imported list. `im_permission` is deleted when the user chooses who may post, because it would
   * replace this choice.
   */
  settings: PermissionCodes;
  photoSignedId: string;
  /** Null when the user has chosen no emoji or colour. The server then uses its own suggestion. */
  look: ChosenLook | null;
}

export const emptyForm: CreateChannelForm = {
  name: '',
  topic: '',
  isPublic: true,
  posting: 'B',
  source: 'people',
  people: [],
  group: null,
  settings: {},
  photoSignedId: '',
  look: null,
};

/** Sets who may post. Deletes the same setting of an imported list, because it would replace the user's choice. */
export function withPosting(form: CreateChannelForm, posting: Posting): CreateChannelForm {
  const { im_permission: _imported, ...settings } = form.settings;
  return { ...form, posting, settings };
}

export function withImport(form: CreateChannelForm, result: ImportResult): CreateChannelForm {
  const known = new Set(form.people.map(({ id }) => id));
  const added = result.people.filter(({ id }) => !known.has(id)).map((person) => ({ ...person, avatarUrl: '' }));
  const { visibility, settings } = result;
  const posting = settings.im_permission;
  return {
    ...form,
    people: [...form.people, ...added],
    source: 'people',
    name: result.channelName ? cutText(result.channelName, CHANNEL_NAME_LENGTH) : form.name,
    topic: form.topic.trim() ? form.topic : cutText(result.topic, CHANNEL_TOPIC_LENGTH),
    isPublic: visibility ? visibility === 'public' : form.isPublic,
    posting: posting === 'B' || posting === 'G' ? posting : form.posting,
    settings,
    photoSignedId: result.photoSignedId,
  };
}

export const canCreate = ({ name, source, group }: CreateChannelForm): boolean =>
  name.trim() !== '' && source !== 'copy' && (source !== 'group' || group !== null);

export function toNewChannel(form: CreateChannelForm): NewChannel {
  const { name, topic, isPublic, posting, source, people, group, settings, photoSignedId, look } = form;
  return {
    name: name.trim(),
    topic: topic.trim(),
    isPublic,
    posting,
    ...(source === 'group' && group ? { recipientGroupId: group.id } : { memberUserIds: people.map(({ id }) => id) }),
    ...(Object.keys(settings).length > 0 && { permissionCodes: settings }),
    ...(photoSignedId && { photoSignedId }),
    ...(look && { avatar: look }),
  };
}
