/*
 * Holds the tenant's configuration, taken from the sign-in response or from storage, and shares
 * one instance through `KV.DomainConf`. The constructor starts with the defaults, lays the
 * response over them and then the stored fields, so stored values win. `Get` creates the shared
 * instance from storage at first use. `Save` writes an instance to storage and also makes it the
 * shared one, while `merge` alone changes only the object in memory.
 */
import { KV } from '../KV';
import { log } from '../log/log';
import { storage } from '../session/storage';
import { type ConfiguredReaction, defaultReactions } from './defaultReactions';

const STORED = 'conf';

type Fields = Record<string, unknown>;

/** The response to a sign-in. */
interface ConfResponse extends Fields {
  configuration?: Fields & { community?: { id?: unknown }; domain?: Fields };
}

/**
 * Only the text 'true' counts, so a missing field turns the feature off.
 */
const isYes = (value: unknown) => value === 'true';
/**
 * Only the text 'false' counts, so a missing field leaves the feature on.
 */
const isNotNo = (value: unknown) => value !== 'false';

/**
 * The tenant's configuration as one flat object. Most fields that the server doesn't send keep their defaults, but a
 * few, such as `EnablePeople`, become false.
 */
export class Conf {
  MustChangePassword = false;
  MustValidate2Fa = false;
  UrlFor2Fa = '';
  lastTwoFATimeInSec: number | null = null;
  MinPasswordLength = 5;
  PasswordComplexity = 'AC';
  CommunityId: number | null = null;
  DomainID: unknown = null;
  AIServerURL: string | null = null;
  EnableAutoJoinScreenShare = false;
  EnableCustomStatus = true;
  EnableReaction = true;
  EnableChatModule = true;
  EnableGif = true;
  EnableScreenShare = false;
  EnablePeople = true;
  invitationPrivacy = '';
  AllowPrivateChats: unknown = null;
  AdhocChatCreator: unknown = null;
  AdhocChatDelete: unknown = null;
  ChatLabel = 'Chat';
  ChatLabelPrural = 'Chats';
  ProfileLabelSingular = 'People';
  ProfileLabelPlural = 'People';
  EnableChatReaction = true;
  AllowEditChatMessages = true;
  AllowFileUploads = true;
  GroupChatsEnabled = true;
  DirectMessagesEnabled = true;
  ReadReceiptRequestsEnabled = true;
  ImportantMessagesEnabled = true;
  KlipyConfig: { enabled?: boolean; api_key?: string; base_url?: string } | null = null;
  AttachmentRules: unknown = null;
  MaxAttachmentSizeMb = 25;
  MaxVideoAttachmentSizeMb = 500;
  TypingIndicatorEnabled = true;
  MessageTranslationEnabled = true;
  NoteToSelfEnabled = false;
  ReactionsAcceptAnyEmoji = false;
  VuzirodezVersion = '';
  current_environment: string | null = null;
  isZedavRecorderEnable = false;
  autoLaunchDesktop = true;
  docServerNamespace = '';
  notifySounds: { chat?: string; feed?: string; important?: string } | null = null;
  /**
   * The labels are translated when the object is created, so a later change of language doesn't
   * alter them here.
   */
  reactionsConfig: ConfiguredReaction[] = defaultReactions();
  reactionIcons: Record<string, string> = {};

  // These fields are undefined until the server's configuration has arrived.
  declare DateFormat?: string;
  declare UserTimeZone?: string;
  declare TimeFormat?: string;
  declare AllowGif?: boolean;
  declare Favicon?: string;
  declare webChatType?: string | null;
  declare landingPageUrl?: string | null;
  declare enable2FASettings?: boolean;
  declare twoFactorAuth?: unknown;
  declare authValidity?: number;
  declare videoFileUploadLimit?: number;
  declare reactionLimitPerUser?: unknown;
  declare aiAssistantEnabled?: unknown;
  declare canUploadProfilePhoto?: unknown;
  declare brandingNetworkName?: string;
  declare AskAiChatAccount?: unknown;

  constructor(response: ConfResponse = {}, stored: Fields = {}) {
    this.applyResponse(response);
    if (Object.keys(stored).length > 0) {
      this.merge(stored);
      this.sanitize();
    }
    // Checked after both merges, because an unusable list can also come from the stored fields.
    if (!areUsableReactions(this.reactionsConfig)) this.reactionsConfig = defaultReactions();
    if (typeof this.reactionIcons !== 'object' || !this.reactionIcons || Array.isArray(this.reactionIcons)) {
      this.reactionIcons = {};
    }
  }

  private applyResponse(response: ConfResponse): void {
    this.MustChangePassword = response.is_first_login === 'Y';
    this.MustValidate2Fa = Boolean(response.do_2fa);
    this.merge(
      present({
        UrlFor2Fa: response.do_2fa_url,
        lastTwoFATimeInSec: response.lastTwoFATimeInSec,
        MinPasswordLength: response.min_password_length,
        PasswordComplexity: response.password_complexity,
        current_environment: response.configuration?.current_environment,
        CommunityId: response.configuration?.community?.id,
      }),
    );
    // Without a `domain` part, flags such as `EnablePeople` keep their default true. With a
    // `domain` that lacks `enable_people`, the flag becomes false.
    const domain = response.configuration?.domain;
    if (domain) this.merge(domainFields(domain, response.configuration ?? {}));
  }

  /**
   * Replaces nested objects as a whole. A field that is present but undefined also overwrites the
   * old value, so `present` must filter the fields first where defaults should survive.
   */
  merge(fields: object): void {
    Object.assign(this, fields);
  }

  /**
   * Turns a `CommunityId` such as '42' into the number 42. Null, 0 and an empty text stay
   * unchanged.
   */
  sanitize(): void {
    if (this.CommunityId) this.CommunityId = Number.parseInt(String(this.CommunityId), 10);
  }

  toString(): string {
    return JSON.stringify(this);
  }

  Save(): void {
    storage.Save(STORED, this);
    KV.DomainConf = this;
  }

  /**
   * Reads the storage only while `KV.DomainConf` is null or undefined. Later calls return the same
   * object, so a change made by one caller is seen by the others.
   */
  static Get(): Conf {
    KV.DomainConf ??= new Conf({}, readStored());
    return KV.DomainConf as Conf;
  }

  /**
   * Puts an object with the defaults in place instead of clearing `KV.DomainConf`, so the next
   * `Get` doesn't read the storage again.
   */
  static DeleteAll(): void {
    storage.Del(STORED);
    KV.DomainConf = new Conf();
  }
}

/**
 * Returns an empty configuration if the stored one is damaged, because the page must still start. The page later
 * requests a new configuration from the server.
 */
function readStored(): Fields {
  try {
    // The first fallback covers a missing entry, the second a stored text 'null', which parses
    // without an error.
    return JSON.parse(storage.Get(STORED) ?? '{}') ?? {};
  } catch (error) {
    log.warn('[Conf/Get] the stored configuration is unreadable and was left out', error);
    return {};
  }
}

/** Drops missing values, which would otherwise replace the defaults. */
function present(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined && value !== null));
}

/**
 * The fields outside `present` are written even when the server sent nothing for them, so they
 * replace the defaults. Those inside are left out when missing: without `chat_label_singular`,
 * `ChatLabel` stays 'Chat'.
 */
function domainFields(domain: Fields, configuration: Fields): Fields {
  return {
    EnableAutoJoinScreenShare: isYes(domain.enable_auto_join_screen_share),
    EnableChatModule: isNotNo(domain.enable_chat),
    EnableGif: isNotNo(domain.allow_gif),
    EnableScreenShare: isYes(domain.enable_screen_share),
    EnablePeople: isYes(domain.enable_people),
    AllowEditChatMessages: Boolean(domain.allow_edit_chat_messages),
    AllowGif: configuration.allow_gif ?? true,
    isZedavRecorderEnable: isYes(domain.is_ombrel_enabled),
    enable2FASettings: isYes(domain.enable_two_fa_settings),
    ...present({
      invitationPrivacy: domain.invitation_privacy,
      ChatLabel: domain.chat_label_singular,
      ChatLabelPrural: domain.chat_label_plural,
      ProfileLabelSingular: domain.profile_label_singular,
      ProfileLabelPlural: domain.profile_label_plural,
      EnableChatReaction: configuration.enable_chat_reaction,
      AllowFileUploads: domain.allow_file_uploads,
      VuzirodezVersion: configuration.vuzirodez_version,
      DateFormat: domain.date_format,
      UserTimeZone: domain.user_time_zone,
      TimeFormat: domain.time_format,
      Favicon: domain.favicon_url,
      webChatType: domain.web_chat_type,
      landingPageUrl: domain.landing_page_url,
    }),
  };
}

/** False when the reactions' keys are words, as on older servers, because the page can only show emoji. */
function areUsableReactions(reactions: unknown): boolean {
  // One unusable entry rejects the whole list, so a thumbs-up emoji next to the word 'like' gives
  // false. An empty list is rejected too.
  return (
    Array.isArray(reactions) &&
    reactions.length > 0 &&
    reactions.every((entry) => typeof entry?.key === 'string' && /\p{Extended_Pictographic}|\uFE0F/u.test(entry.key))
  );
}
