/*
 * Renders sample messages with the components that conversations use, so that changes to those
 * components can be seen here. A sample text becomes a message record, `Body` classifies its text
 * and passes both to `MessageBody`, and `Bubble` puts a frame and a caption around the result.
 * Polls, link previews, voice transcripts and the escalation note skip the classifier and go
 * straight to their cards. There is no state, and the callbacks do nothing or only stop a link
 * from opening.
 */
import { LinkPreviewCard } from '../../conversation/body/LinkPreviewCard';
import { MessageBody } from '../../conversation/body/MessageBody';
import { MarkdownMessageBody } from '../../conversation/body/markdown/MarkdownMessageBody';
import rowStyles from '../../conversation/row/MessageRow.module.css';
import { EscalationNote } from '../../conversation/row/parts/EscalationNote';
import { PollCard } from '../../conversation/row/parts/PollCard';
import { VoiceTranscriptCard } from '../../conversation/row/parts/VoiceTranscriptCard';
import { classifyMessageText, messagePatternsOf } from '../../foundation/messageText/messageClassifier';
import type { Attachment, Escalation, LinkPreview, Message, Poll } from '../../server/chatAdapters/records';
import styles from './ControlPage.module.css';

/**
 * Goes into the message patterns and into `MessageBody`, and the samples for a call and a shared
 * screen build their links from it, so that they stay links to the same domain as the patterns.
 */
const domain = 'acme.example.com';
const mentionTags = {
  5: { id: '5', mentionUserName: '5', mentionName: 'Ann Lee' },
  7: { id: '7', mentionUserName: '7', mentionName: 'Maximiliane von Hohenberg-Wittelsbach' },
};
const reader = { id: 7, mention: '7' };
const nothing = () => {};

/**
 * Draws a picture as a data URL, so the page needs no image files and no network. The encoding is
 * required: the markup contains percent signs, as in `100%`, which a URL would read as the start
 * of an escape. The circle sits off centre, which makes cropping visible.
 */
const svg = (width: number, height: number, hue: number) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="hsl(${hue} 55% 62%)"/><circle cx="30%" cy="40%" r="22%" fill="hsl(${hue + 40} 70% 75%)"/></svg>`,
  )}`;
/**
 * The id also sets the colour: 1 gives hue 47, 2 gives 94 and 7 gives 329, so neighbouring
 * pictures are easy to tell apart. For 7, the circle gets hue 369, which CSS wraps round to 9. The
 * cast is needed because only some of the fields are filled in.
 */
const image = (id: number, widthPx = 1200, heightPx = 800) =>
  ({
    id,
    name: `picture-${id}.png`,
    contentType: 'image/png',
    downloadUrl: svg(widthPx, heightPx, id * 47),
    widthPx,
    heightPx,
  }) as Attachment;
/**
 * Makes pictures with the ids 1 to `count`. The optional size applies to the first one only:
 * `images(4, 600, 1000)` gives one upright picture and three of 1200 by 800. The type allows both
 * numbers or none, so a width without a height doesn't compile.
 */
const images = (count: number, ...first: [number, number] | []) =>
  Array.from({ length: count }, (_, place) => image(place + 1, ...(place === 0 ? first : [])));
/**
 * The id is far from those of the pictures, which count up from 1, so the two don't clash in one
 * message.
 */
const file = { id: 99, name: 'Quarterly report.xlsx', contentType: 'application/vnd.ms-excel' } as Attachment;

/**
 * The key is the caption and the React key. The position decides the side: every second text is
 * shown as the reader's own, so inserting one switches the side of all that follow. Avoid keys
 * that are whole numbers, because JavaScript would move them to the front. Special characters are
 * written as entities, such as `&amp;` and `&lt;`. The very long word has 34 × 5 = 170 letters
 * without a place to break.
 */
const texts: Record<string, string> = {
  Plain: 'Sounds good. I will have a look at it this afternoon and tell you what I think.',
  'Several lines': 'Three things:\n\nFirst the texts.\nThen the pictures.\n\nThe rest can wait.',
  'People, a channel, the reader':
    'Hey @5, could you ask in #[general](channel:12) whether @7 is around? Nobody answers in #[private-channel](channel:13).',
  Links:
    'See https://example.com/reports/2024?view=all&amp;page=2 or write to help@example.com. www.example.org works too.',
  'Times, numbers, references': 'Call +1 415 555 0100 tomorrow at 3pm PST about task #42 and ISS-20240105-001-a1b2c3.',
  'Emoji alone': '🎉 👩‍💻 ❤️',
  'Emoji in a text': 'It works 🎉 and everybody is happy 😄',
  'Bold and the like': 'This is **important**, this is *not*, ~~this is gone~~, and `npm test` is code.',
  Lists:
    'What is left:\n- the texts\n- the **pictures**\n- a longer point that needs more than one line of the bubble, because somebody had a lot to say about it\n\n1. first\n2. second',
  'Nested and to do': '- one\n  - inside\n    - deeper\n- two\n\n- [x] done\n- [ ] not yet',
  Quote: '> Could we have it by Friday?\n\nYes, on **Thursday** even.',
  Headings: '# The plan\nEverything at a glance.\n## Next week\nThe rest.',
  Code: 'Try this:\n```ts\nexport async function readEverything(paths: readonly string[]): Promise<string[]> {\n  return Promise.all(paths.map((path) => readFile(path, { encoding: "utf8", signal: AbortSignal.timeout(10_000) })));\n}\n```',
  Table:
    '| City | People | Since |\n|---|--:|:-:|\n| Berlin | 3 700 000 | 1237 |\n| A city with a very long name indeed | 12 | 2001 |',
  'Right to left': 'مرحبا، هل يمكنك إلقاء نظرة على https://example.com قبل الاجتماع؟',
  'Right to left, formatted': 'שלום @5\n- **ראשון**\n- שני',
  'A very long word': `Look: ${'Donaudampfschifffahrtsgesellschaft'.repeat(5)} https://example.com/${'a'.repeat(140)}`,
  'What must stay text':
    '&lt;img src=x onerror=alert(1)&gt; &lt;b&gt;bold&lt;/b&gt; [click](javascript:alert(1)) 2 * 3 * 4 = 24',
  'A call': `https://${domain}/msc/room/abc`,
  'A shared screen': `https://${domain}/ds/abc`,
};

/**
 * Builds a record with defaults, which `more` can override because it is spread last. Channel 12
 * is listed but 13 is not, so the text that mentions both shows a channel with a record and one
 * without. The double cast turns off the check for missing fields, so the compiler won't report it
 * when `Message` gains a field that the body needs.
 */
const message = (text: string, more: Partial<Message> = {}) =>
  ({
    id: 'm',
    message: text,
    createdAt: Date.now(),
    msgType: 'U',
    isSystemMsg: false,
    attachment: {},
    attachments: [],
    mentionChannels: [{ id: 12, name: 'general', isPrivate: false, archived: false }],
    ...more,
  }) as unknown as Message;

/**
 * Fills both the single `attachment` and the `attachments` list, with the first file in both. Pass
 * at least one file; otherwise `attachment` is undefined, not the empty object of the defaults.
 */
const files = (...attachments: Attachment[]) => ({ attachment: attachments[0], attachments }) as Partial<Message>;

/**
 * Has the same address as the message it is shown under. The card gets this record directly, so
 * the sample doesn't depend on loading a preview.
 */
const preview: LinkPreview = {
  url: 'https://example.com/plan',
  title: 'The plan for next year',
  site: 'example.com',
  description: 'What we want to reach, who does what, and how we will know that we are there. With all the numbers.',
  imageUrl: svg(200, 200, 200),
};

/**
 * Each entry is the text and the fields that go with it. An empty text shows the pictures without
 * a caption. In the last two samples, the text repeats the record: the title and address of the
 * plan, and the drive file's name and its ids 2 and 4 in the link. Change both together.
 */
const withFiles: Record<string, [text: string, more: Partial<Message>]> = {
  'Two pictures': ['With a caption and a link: https://example.com', files(...images(2))],
  'Three pictures': ['', files(...images(3))],
  'Seven pictures': ['', files(...images(7))],
  'An upright picture first': ['', files(...images(4, 600, 1000))],
  'A picture and a file': ['', files(image(1), file)],
  'A shared record': [
    'Plan for the sales group\nHave a look before Friday.\nhttps://acme.example.com/plans/4',
    {
      sharedRecordTag: {
        app: 'plans',
        label: 'plan',
        title: 'Plan for the sales group',
        url: 'https://acme.example.com/plans/4',
      },
    },
  ],
  'A file of the drive': [
    'Budget for the coming year.xlsx\n\nThe **second sheet** is new.\n\nhttps://acme.example.com/apps/drive/drives/2/items/4',
    {
      driveFile: {
        id: '4',
        drive_id: '2',
        name: 'Budget for the coming year.xlsx',
        byte_size: 48_200,
        content_type: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      },
    },
  ],
};

/**
 * The counts are written by hand and have to agree: 4 + 2 + 0 = 6 votes, and also 6 voters,
 * because each has a single vote. The question is empty because the bubble shows it above the
 * card. The closed poll is a copy with two fields changed.
 */
const poll: Poll = {
  id: 1,
  question: '',
  options: [
    { text: 'Pizza', votes: 4 },
    { text: 'Something that takes far longer to say than one would think', votes: 2 },
    { text: 'Salad', votes: 0 },
  ],
  totalVotes: 6,
  voterCount: 6,
  myVotes: [0],
  closed: false,
  allowMultiple: false,
  authorId: 7,
};
/**
 * The time is 7,200,000 ms, or two hours, after the module loads. It is worked out once, so on a
 * page left open it comes nearer and finally passes.
 */
const escalation = { state: 'pending', backupName: 'Ann Lee', escalateAt: Date.now() + 7_200_000, canCancel: true };

/**
 * The classifier's result is spread first, so the props after it win if a name occurs twice.
 * `openUrl` cancels the click, so that a sample link doesn't navigate away from the page.
 */
function Body({ shown }: { shown: Message }) {
  return (
    <MessageBody
      {...classifyMessageText(shown.message, messagePatternsOf(domain))}
      message={shown}
      mentionTagsObj={mentionTags}
      domain={domain}
      currentUser={reader}
      openUrl={(_address, event) => event.preventDefault()}
      onDownloadAttachment={nothing}
    />
  );
}

/**
 * Takes the bubble and the look of own messages from the stylesheet of the real message row, so a
 * change there shows up here too. Only the outer frame has a style of its own.
 */
function Bubble({ name, children, isOwn }: { name: string; children: React.ReactNode; isOwn?: boolean }) {
  return (
    <div className={`${styles.message} ${isOwn ? rowStyles.own : ''}`}>
      <small>{name}</small>
      <div className={rowStyles.bubble}>{children}</div>
    </div>
  );
}

/** Shows most kinds of content that a message can have. */
export function MessageBodies() {
  // The texts alternate between the two sides, starting with somebody else's, while the samples
  // with files are all shown as somebody else's. The escalation note stands outside a bubble. The
  // last sample passes Markdown with a heading and a list to the inline form, to show how several
  // lines fit into one.
  return (
    <div className={styles.messages}>
      {Object.entries(texts).map(([name, text], place) => (
        <Bubble key={name} name={name} isOwn={place % 2 === 1}>
          <Body shown={message(text)} />
        </Bubble>
      ))}
      {Object.entries(withFiles).map(([name, [text, more]]) => (
        <Bubble key={name} name={name}>
          <Body shown={message(text, more)} />
        </Bubble>
      ))}
      <Bubble name="A link with its preview">
        <Body shown={message('https://example.com/plan')} />
        <LinkPreviewCard preview={preview} onOpen={(_address, event) => event.preventDefault()} />
      </Bubble>
      <Bubble name="A poll" isOwn>
        <b>What shall we eat?</b>
        <PollCard poll={poll} canVote canClose busy={false} error={null} onVote={nothing} onClose={nothing} />
      </Bubble>
      <Bubble name="A closed poll that failed">
        <PollCard
          poll={{ ...poll, closed: true, myVotes: [] }}
          canVote
          canClose
          busy={false}
          error="Your vote could not be saved."
          onVote={nothing}
          onClose={nothing}
        />
      </Bubble>
      <Bubble name="What somebody said">
        <VoiceTranscriptCard transcript={{ status: 'completed', text: 'I will be there at ten.', error: null }} />
        <VoiceTranscriptCard transcript={{ status: 'pending', text: null, error: null }} />
      </Bubble>
      <EscalationNote note={escalation as Escalation} busy={false} onChange={nothing} onRemove={nothing} />
      <Bubble name="On one line, as a hint">
        <MarkdownMessageBody inline text={'# Title\n- one\n- **two** for @5'} mentionTags={mentionTags} />
      </Bubble>
    </div>
  );
}
