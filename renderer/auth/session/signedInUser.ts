/*
 * Merges the sign-in response with the separately loaded profile into one user record. The profile
 * supplies the identity, while the response supplies the token and the preferred avatar.
 */
import { versionedAssetUrl } from '../../foundation/addresses';
import { asRecord, firstText } from './serverErrorText';

export interface SignedInUser {
  id: number | string;
  name: string;
  email: string;
  photo: string;
  image_url: string;
  session_id: string;
  session_hash: string;
  push_secondary_url: string;
  presence_option_id: number;
  user_type: string;
  has_default_photo: boolean;
  user_mention: string;
  [field: string]: unknown;
}

interface SignInResponse {
  access_token: string;
  user?: unknown;
}

export function toSignedInUser(
  response: SignInResponse,
  profile: Record<string, unknown>,
  isSso = false,
): SignedInUser {
  // A missing user becomes an empty record, so the reads below fall back to the profile instead of
  // throwing.
  const early = asRecord(response.user);
  const version = (early.avatar_updated_at ?? profile.avatar_updated_at) as string | undefined;
  // Blank strings are skipped: with an avatar_url of " " in the response, the first non-blank
  // profile field in the caller's order is used.
  const picture = (...sources: unknown[]) => versionedAssetUrl(firstText(early.avatar_url, ...sources) ?? '', version);
  // Also stands in for a missing name or mention, though an SSO sign-in tries the response's
  // full_name before it for the name.
  const email = firstText(profile.email) ?? '';
  return {
    id: profile.id as number | string,
    name: firstText(profile.name, profile.full_name, isSso ? early.full_name : '') ?? email,
    email,
    photo: picture(profile.avatar_url, profile.photo, profile.image_url),
    image_url: picture(profile.avatar_url, profile.image_url, profile.photo),
    session_id: response.access_token,
    session_hash: '',
    push_secondary_url: '',
    presence_option_id: (profile.presence_option_id as number | null) ?? 1,
    user_type: (profile.user_type as string | null) ?? 'E',
    has_default_photo: !early.avatar_url && !profile.avatar_url,
    user_mention: firstText(profile.user_mention) ?? email,
  };
}
