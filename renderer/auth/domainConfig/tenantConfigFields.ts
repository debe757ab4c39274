/*
 * Turns the company record that the server sends into a partial `Conf`. The values of `domain` are
 * untyped, so small local readers pick them by name and decide what a missing or empty one
 * becomes, and their casts do not check anything at run time. Two entries do not come from the
 * record: `AllowEditChatMessages` is carried over from the given `conf`, and `notifySounds` is set
 * to null.
 */
import type { Conf } from '../../foundation/config/Conf';
import type { ConfiguredReaction } from '../../foundation/config/defaultReactions';
import type { Branding, ContentDesign } from '../../foundation/theme/changeTheme';
import { MEGABYTE, maxUploadBytes } from '../../foundation/utils/fileSizes';

type Fields = Record<string, unknown>;

export interface TenantConfigRecord {
  configuration?: {
    domain?: Fields & {
      auto_launch_desktop?: unknown;
      user_locale?: unknown;
      notify_sounds?: { chat?: { sound?: string }; feed?: { sound?: string }; important?: { sound?: string } };
      configured_reactions?: { chat?: ConfiguredReaction[] };
    };
    branding?: Branding & { appearance?: { branding_ui_hash?: Record<string, string> } | null };
    branding_content_design_hash?: ContentDesign | null;
    community?: { id?: number };
    current_environment?: string;
    enable_custom_status?: unknown;
  };
}

/** Converts megabytes to bytes. Without a limit by the company, the largest possible upload is allowed. */
function videoLimit(value: unknown): number {
  // `Number('')` and `Number(null)` are both 0, so without these checks an empty field would
  // forbid every upload. '25' gives 25 * MEGABYTE, while 'abc' becomes NaN and falls back to
  // `maxUploadBytes`.
  const isSet = value !== undefined && value !== null && value !== '' && Number.isFinite(Number(value));
  return isSet ? Number(value) * MEGABYTE : maxUploadBytes;
}

/** Converts the server's configuration record to the field names of `Conf`. */
export function tenantConfigFields(record: TenantConfigRecord, conf: Partial<Conf>): Partial<Conf> {
  const configuration = record.configuration ?? {};
  const domain: Fields = configuration.domain ?? {};
  // Accepts only the text 'true'. A missing field, and also the boolean true, gives false.
  const isYes = (name: string) => domain[name] === 'true';
  // Replaces every falsy value, so an empty text gets the fallback too.
  const filledOr = <Value>(name: string, fallback: Value) => (domain[name] || fallback) as Value;
  // Replaces only null and undefined. A stored false for `auto_launch_desktop` therefore stays
  // false, where `filledOr` would turn it into true.
  const givenOr = <Value>(name: string, fallback: Value) => (domain[name] ?? fallback) as Value;
  const ownOrNull = (name: string) => (Object.hasOwn(domain, name) ? domain[name] : null);
  // An empty list counts as none: `reactionsConfig` is then left out of the result, so spreading
  // the result over another object keeps the list of that object.
  const reactions = configuration.domain?.configured_reactions?.chat;
  // Null is treated differently by two similar switches: `allow_gif: null` allows GIFs like a
  // missing field, but `enable_reaction: null` is an own key that is not 'true', so it switches
  // reactions off.
  return {
    current_environment: configuration.current_environment ?? null,
    CommunityId: configuration.community?.id || null,
    DomainID: givenOr('domain_id', null),
    EnableScreenShare: isYes('enable_screen_share'),
    EnablePeople: isYes('enable_people'),
    ProfileLabelPlural: filledOr('profile_label_plural', 'People'),
    ProfileLabelSingular: filledOr('profile_label_singular', 'People'),
    DateFormat: filledOr('date_format', ''),
    Favicon: filledOr('favicon_url', ''),
    UserTimeZone: filledOr('user_time_zone', ''),
    TimeFormat: filledOr('time_format', ''),
    AllowGif: (domain.allow_gif ?? null) === null || isYes('allow_gif'),
    EnableChatReaction: Boolean(domain.enable_chat_reaction),
    AllowEditChatMessages: conf.AllowEditChatMessages ?? false,
    AIServerURL: givenOr('ai_server_url', null),
    VuzirodezVersion: filledOr('vuzirodez_version', '14.02'),
    isZedavRecorderEnable: givenOr('is_ombrel_enabled', false),
    invitationPrivacy: filledOr('invitation_privacy', ''),
    webChatType: givenOr('web_chat_type', null),
    landingPageUrl: givenOr('landing_page_url', null),
    enable2FASettings: isYes('enable_two_fa_settings'),
    twoFactorAuth: givenOr('two_factor_auth', null),
    authValidity: givenOr('auth_validity', 0),
    notifySounds: null,
    autoLaunchDesktop: givenOr('auto_launch_desktop', true),
    docServerNamespace: givenOr('doc_server_namespace', ''),
    videoFileUploadLimit: videoLimit(domain.video_file_upload_limit),
    reactionLimitPerUser: givenOr('reaction_limit_per_user', false),
    aiAssistantEnabled: givenOr('kv_assistant_enabled', true),
    canUploadProfilePhoto: givenOr('can_upload_photo', true),
    brandingNetworkName: givenOr('branding_network_name', ''),
    EnableCustomStatus: Object.hasOwn(configuration, 'enable_custom_status')
      ? Boolean(configuration.enable_custom_status)
      : true,
    EnableReaction: Object.hasOwn(domain, 'enable_reaction') ? isYes('enable_reaction') : true,
    ...(reactions?.length ? { reactionsConfig: reactions } : {}),
    AllowPrivateChats: ownOrNull('allow_private_chats'),
    AdhocChatCreator: ownOrNull('adhoc_chat_creator'),
    AdhocChatDelete: ownOrNull('adhoc_chat_delete'),
  };
}
