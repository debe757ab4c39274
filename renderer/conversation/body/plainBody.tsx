/*
 * Turns message text into React elements without Markdown. The content starts as a string and
 * passes through a chain of replacements, each of which swaps matched pieces for elements and
 * hands the mixture on. Most of the matches were found beforehand and arrive in `found`.
 * drawPlainBody draws invitations and GIFs before the shared steps of drawText and emoji after
 * them, while drawCaption uses the shared steps alone.
 */
import type { ReactElement, ReactNode } from 'react';
import { hasChannelMentions } from '../../foundation/messageText/channelMentions';
import type { MessageMatches } from '../../foundation/messageText/messageClassifier';
import type { BodyContext } from './BodyContext';
import { CallInvitation, type InvitationKind } from './CallInvitation';
import { type Content, replaceText, splitLongText } from './content';
import { applyDetections } from './detected/applyDetections';
import { escapeRegExpText, KLIPY_GIF_PATTERN, linkifyEmails, longestFirst } from './linkify';
import { linkifyUrls } from './linkifyUrls';
import styles from './MessageBody.module.css';
import { MessageLink } from './MessageLink';
import { channelMarkupToElements } from './mentions/channelMarkup';
import { renderMentionTokens } from './mentions/mentionTokens';
import { RemoteImage } from './RemoteImage';

/**
 * `text` is the message as written and serves to check for channel mentions. `drawn` is what gets
 * replaced, and it may already contain elements from earlier steps. Email addresses are handled
 * before mentions, so that an address is still whole when it is matched and isn't split at its
 * "@".
 */
export function drawText(text: string, found: MessageMatches, context: BodyContext, drawn: Content = text): Content {
  const { domain, openUrl, detected, mentionTagsObj, currentUser, mentionNamer } = context;
  let content = hasChannelMentions(text) ? channelMarkupToElements(drawn, context) : drawn;
  content = linkifyUrls(content, found.urlRegexMatched, domain, openUrl);
  content = linkifyEmails(content, found.emailRegexMatched);
  if (detected && found.detectedMatched) content = applyDetections(content, detected);
  return splitLongText(renderMentionTokens(content, mentionTagsObj, currentUser, mentionNamer));
}

/**
 * Longer links go first. Otherwise, a link that is also the beginning of another one would be
 * replaced inside it and leave the rest behind as text.
 */
const drawInvitations = (content: Content, kind: InvitationKind, links: string[] | null, context: BodyContext) =>
  longestFirst(links ?? []).reduce<Content>(
    (pieces, link) =>
      // The invitation that replaces the link is a separate block, so the spaces and line breaks after the link are
      // removed too.
      replaceText(pieces, new RegExp(`(${escapeRegExpText(link)}\\s*)`), (_link, place) => (
        <CallInvitation
          key={`${link}-${place}`}
          kind={kind}
          link={link}
          sentAt={context.detected?.sentAt}
          openUrl={context.openUrl}
        />
      )),
    content,
  );

const drawGifs = (content: Content, links: string[] | null, { domain }: BodyContext) =>
  longestFirst(links ?? []).reduce<Content>(
    (pieces, link) =>
      replaceText(pieces, link, (_link, place) => {
        // The service affects nothing but the class name below. Both kinds are drawn in the same
        // way.
        const service = KLIPY_GIF_PATTERN.test(link) ? 'klipy' : 'tenor';
        return (
          <span key={`${link}-${place}`} className={`${styles.gif} gif-message-wrap--${service}`}>
            <RemoteImage url={link} alt="GIF">
              <MessageLink href={link} domain={domain}>
                {link}
              </MessageLink>
            </RemoteImage>
          </span>
        );
      }),
    content,
  );

/**
 * The "+" puts neighbouring emoji into one span. Longer emoji come first in the pattern, because a
 * combined emoji can begin with a shorter one that would otherwise match and split it.
 */
const drawEmoji = (content: Content, emoji: readonly string[]): Content =>
  replaceText(content, new RegExp(`((?:${longestFirst(emoji).map(escapeRegExpText).join('|')})+)`), (found, place) => (
    <span key={`emoji-${place}`} className="msg-emoji">
      {found}
    </span>
  ));

/** True for up to six emoji without any text. They are shown large. */
function isEmojiAlone(text: string, emoji: readonly string[]): boolean {
  // The list must hold each occurrence in order: "🎉 🎉" becomes "🎉🎉", which equals the joined list
  // only if that has two entries. A single letter or a seventh emoji makes the result false.
  return emoji.length <= 6 && text.replace(/\s/g, '') === emoji.join('');
}

export const textBlock = (content: Content | ReactNode, large = false): ReactElement => (
  <div dir="auto" className={large ? `${styles.text} ${styles.large}` : styles.text}>
    {content as ReactNode}
  </div>
);

/**
 * Renders a text without formatting. Texts with a call invitation or a GIF are always rendered here, so marks such as
 * "**" stay visible in them.
 */
export function drawPlainBody(text: string, found: MessageMatches, context: BodyContext): ReactElement {
  const { vcRegexMatched, ssRegexMatched, tenorRegexMatched, emojiRegexMatched } = found;
  // Invitations and GIFs are drawn before drawText runs, because linkifyUrls could otherwise turn
  // their addresses into ordinary links.
  let content: Content = drawInvitations(text, 'call', vcRegexMatched, context);
  content = drawInvitations(content, 'screen', ssRegexMatched, context);
  content = drawText(text, found, context, drawGifs(content, tenorRegexMatched, context));
  if (!emojiRegexMatched) return textBlock(content);
  // The size depends on the original text, since `content` may be a mixture of strings and
  // elements by now.
  return textBlock(drawEmoji(content, emojiRegexMatched), isEmojiAlone(text, emojiRegexMatched));
}

/** Renders the text of a message that also has a file. Call invitations and GIFs are shown as plain links. */
export const drawCaption = (text: string, found: MessageMatches, context: BodyContext): ReactElement =>
  textBlock(drawText(text, withAllLinks(found), context));

/**
 * Adds the links of invitations and GIFs to the ordinary ones in a copy, so `found` itself stays
 * unchanged. Lists that are null count as empty, and the result is a list even if there are no
 * links. The three other lists stay filled, but drawText doesn't read them.
 */
export function withAllLinks(found: MessageMatches): MessageMatches {
  const { vcRegexMatched, ssRegexMatched, tenorRegexMatched, urlRegexMatched } = found;
  const links = [vcRegexMatched, ssRegexMatched, tenorRegexMatched, urlRegexMatched].flatMap((list) => list ?? []);
  return { ...found, urlRegexMatched: links };
}
