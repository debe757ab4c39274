import { KV } from '../KV';
import { log } from '../log/log';
import { storage } from '../session/storage';
import { type ConfiguredReaction, defaultReactions } from './defaultReactions';

const STORED = 'conf';

type Fields = Record<string, unknown>;

/** What the sign-in answer says, beside its `configuration`. */
interface ConfAnswer extends Fields {
  configuration?: Fields & { community?: { id?: unknown }; domain?: Fields };
}

const isYes = (value: unknown) => value === 'true';

/** The tenant's configuration as the page uses it: one flat record over a full set of defaults. */
export class Conf {
  MustChangePassword = false;
  MustValidate2Fa = false;
  MinPasswordLength = 5;
  PasswordComplexity = 'AC';
  CommunityId: number | null = null;
  EnableReaction = true;
  EnablePeople = true;
  AllowPrivateChats: unknown = null;
  AdhocChatCreator: unknown = null;
  AdhocChatDelete: unknown = null;
  ProfileLabelPlural = 'People';
  EnableChatReaction = true;
  AllowEditChatMessages = true;
  AllowFileUploads = true;
  GroupChatsEnabled = true;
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
  autoLaunchDesktop = true;
  docServerNamespace = '';
  reactionsConfig: ConfiguredReaction[] = defaultReactions();
  reactionIcons: Record<string, string> = {};

  // Missing until a server answer brings them.
  declare DateFormat?: string;
  declare UserTimeZone?: string;
  declare TimeFormat?: string;
  declare Favicon?: string;
  declare enable2FASettings?: boolean;
  declare videoFileUploadLimit?: number;
  declare reactionLimitPerUser?: unknown;
  declare canUploadProfilePhoto?: unknown;
  declare brandingNetworkName?: string;
  declare AskAiChatAccount?: unknown;

  constructor(answer: ConfAnswer = {}, stored: Fields = {}) {
    this.applyAnswer(answer);
    if (Object.keys(stored).length > 0) {
      this.merge(stored);
      this.sanitize();
    }
    if (!areUsableReactions(this.reactionsConfig)) this.reactionsConfig = defaultReactions();
    if (typeof this.reactionIcons !== 'object' || !this.reactionIcons || Array.isArray(this.reactionIcons)) {
      this.reactionIcons = {};
    }
  }

  private applyAnswer(answer: ConfAnswer): void {
    this.MustChangePassword = answer.is_first_login === 'Y';
    this.MustValidate2Fa = Boolean(answer.do_2fa);
    this.merge(
      present({
        MinPasswordLength: answer.min_password_length,
        PasswordComplexity: answer.password_complexity,
        CommunityId: answer.configuration?.community?.id,
      }),
    );
    const domain = answer.configuration?.domain;
    if (domain) this.merge(domainFields(domain, answer.configuration ?? {}));
  }

  merge(fields: object): void {
    Object.assign(this, fields);
  }

  sanitize(): void {
    if (this.CommunityId) this.CommunityId = Number.parseInt(String(this.CommunityId), 10);
  }

  Save(): void {
    storage.Save(STORED, JSON.stringify(this));
    KV.DomainConf = this;
  }

  static Get(): Conf {
    KV.DomainConf ??= new Conf({}, readStored());
    return KV.DomainConf as Conf;
  }

  static DeleteAll(): void {
    storage.Del(STORED);
    KV.DomainConf = new Conf();
  }
}

/** A damaged text must not keep the page from starting: the server sends the configuration again. */
function readStored(): Fields {
  try {
    return JSON.parse(storage.Get(STORED) ?? '{}') ?? {};
  } catch (error) {
    log.warn('[Conf/Get] the stored configuration is unreadable and was left out', error);
    return {};
  }
}

/** Only what the server really sent may replace a default. */
function present(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined && value !== null));
}

function domainFields(domain: Fields, configuration: Fields): Fields {
  return {
    EnablePeople: isYes(domain.enable_people),
    AllowEditChatMessages: Boolean(domain.allow_edit_chat_messages),
    enable2FASettings: isYes(domain.enable_two_fa_settings),
    ...present({
      ProfileLabelPlural: domain.profile_label_plural,
      EnableChatReaction: configuration.enable_chat_reaction,
      AllowFileUploads: domain.allow_file_uploads,
      DateFormat: domain.date_format,
      UserTimeZone: domain.user_time_zone,
      TimeFormat: domain.time_format,
      Favicon: domain.favicon_url,
    }),
  };
}

/** Reactions of an older server are words; the page can show emoji alone. */
function areUsableReactions(reactions: unknown): boolean {
  return (
    Array.isArray(reactions) &&
    reactions.length > 0 &&
    reactions.every((entry) => typeof entry?.key === 'string' && /\p{Extended_Pictographic}|\uFE0F/u.test(entry.key))
  );
}
