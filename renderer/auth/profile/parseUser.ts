/*
 * Maps a profile in the cached format to the field names of the people store. Gamification fields
 * are added only if an object is passed, and some optional fields only if the profile has them, so
 * their absence can be told from an empty value. An exception is logged and gives `undefined`,
 * which callers have to check for.
 */
import { log } from '../../foundation/log/log';
import { toOnlineState } from '../../foundation/presence';
import { isDefaultPhoto } from '../../foundation/utils/isDefaultPhoto';
import type { PersonFields } from '../../people/peopleDataSlice';

type Fields = Record<string, unknown>;

/**
 * Turns falsy values into an empty string, so 0 also becomes '' and not '0'.
 */
const text = (value: unknown) => (value ? String(value) : '');

function gamificationFields(gamification: Fields): Partial<PersonFields> {
  // A missing or null value counts as 0, but text that isn't a number gives NaN.
  const number = (name: string) => Number(gamification[name] ?? 0);
  return {
    level: number('current_level'),
    points: number('current_points'),
    isLastLevel: Boolean(gamification.last_level),
    totalPoints: number('total_points'),
    pointsToNextLevel: number('points_to_clear_next_level'),
  };
}

/** Converts the signed-in user's profile to a record for the people store. */
export function parseUser(profile: Fields, gamification: unknown = null): PersonFields | undefined {
  try {
    // Replaces the preview size with the regular thumbnail. `hasDefaultImage` is derived from this
    // changed address, whereas `originalProfilePhoto` keeps `image_url` untouched.
    const photo = text(profile.photo).replace('sub_type=thumbnail_preview', 'sub_type=thumbnail');
    const onlineState = toOnlineState(profile.presence_option_id as number | null);
    return {
      id: Number.parseInt(String(profile.id), 10),
      name: profile.name as string,
      email: profile.email as string,
      photo,
      hasDefaultImage: isDefaultPhoto(photo),
      presenceId: profile.presence_option_id as number,
      statusMsg: text(profile.custom_status || profile.presence_string),
      lastActiveAt: (profile.active_at as number) || 0,
      type: profile.user_type as string,
      ...('intranet_admin' in profile ? { intranet_admin: profile.intranet_admin === 'true' } : {}),
      mention: profile.user_mention as string,
      onlineState,
      isDnd: onlineState === '0_ONLINE_BUSY',
      originalProfilePhoto: profile.image_url as string,
      subType: profile.user_sub_type as string,
      ...(profile.user_first_name ? { userFirstName: text(profile.user_first_name) } : {}),
      isRestricted: profile.user_type === 'B' && profile.user_sub_type === 'R',
      ...(typeof gamification === 'object' && gamification ? gamificationFields(gamification as Fields) : {}),
    };
  } catch (error) {
    log.error('[auth actions: parseUser] ', (error as Error).stack);
    return undefined;
  }
}
