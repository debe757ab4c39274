import { createEvent } from '../createEvent';
import { handleRequest, handleSyncMessage, type IpcResponse, receiveMessage, type Sender } from '../ipcMain';
import { throwLater } from '../throwLater';
import { Frame } from './FrameTree';

const withoutFragment = (url: string) => url.split('#')[0];

function split(text: string): [head: string, content: string] {
  const colon = text.indexOf(':');
  return [text.slice(0, colon), text.slice(colon + 1)];
}

/** Passes messages from a page's bridge script to `ipcMain`. */
export class PageMessages {
  constructor(
    private readonly contents: Sender,
    private readonly mainFrame: Frame,
    private readonly scriptPath: string,
    private readonly reply: (response: IpcResponse) => void,
  ) {}

  receive(text: string, documentUrl: string, parts: readonly Uint8Array[]): void {
    const [head, content] = split(text);
    const [kind, id = ''] = head.split(' ');
    const frame = this.senderFrame(documentUrl);
    if (kind === 'send') receiveMessage(this.contents, frame, content, parts);
    else if (kind === 'invoke') void handleRequest(this.contents, frame, id, content, parts).then(this.reply);
    else if (kind === 'scriptFailed') {
      const error = Object.assign(new Error(), JSON.parse(content));
      this.contents.emit('preload-error', createEvent(), this.scriptPath, error);
    }
  }

  /**
   * Returns the frame that has sent a message. If its document was just replaced, returns a new frame with the old
   * document's address, so that the message isn't attributed to the new document.
   */
  private senderFrame(documentUrl: string): Frame {
    if (withoutFragment(documentUrl) === withoutFragment(this.mainFrame.url)) return this.mainFrame;
    const left = new Frame(this.mainFrame.id, null);
    left.url = documentUrl;
    return left;
  }

  /** Responds to a synchronous request from the page, which is blocked until the response arrives. */
  async respondTo(request: string): Promise<string> {
    const [kind, content] = split(request);
    if (kind === 'sendSync') return handleSyncMessage(this.contents, this.mainFrame, content);
    const event = createEvent();
    try {
      this.contents.emit('before-input-event', event, JSON.parse(content));
    } catch (error) {
      throwLater(error);
    }
    return event.defaultPrevented ? 'refused' : 'passed';
  }
}
