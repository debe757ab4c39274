import { saveImageCapture } from '../../../clips-editor/host/saveImageCapture';
import { saveVideoCapture } from '../../../clips-editor/host/saveVideoCapture';
import type { ImageEditorPayload } from '../../../common/captureRecords';
import type { Chance } from '../../../tenant/demoData/chance';
import { contentOf, type TestComputer } from './testComputer';
import type { TestServer } from './testServer';

const PNG_START = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];

/** Returns a fake PNG that contains a text, by which the test recognises the capture later. */
function imageOf(text: string): string {
  const size = Buffer.from([0, 0, 0, 2, 0, 0, 0, 2]);
  const parts = [
    Buffer.from(PNG_START),
    Buffer.alloc(8),
    size,
    Buffer.from(text.padEnd(3000)),
    Buffer.from('IEND0000'),
  ];
  return `data:image/png;base64,${Buffer.concat(parts).toString('base64')}`;
}

/** Returns an image as the editor saves it, with an arrow on it if `isMarked` is true. */
function markedUp({ image }: ImageEditorPayload, isMarked: boolean) {
  const sidecar = {
    format: 'vuzirodez-desktop/annotations',
    version: 1,
    createdAt: image.capturedAt,
    image: { width: 2, height: 2 },
    original: { dataUrl: image.dataUrl },
    ops: [{ type: 'annotation', annotation: { id: 'a', kind: 'arrow' } }],
  } as const;
  return { dataUrl: image.dataUrl, sidecar: isMarked ? (sidecar as never) : null, isDirty: isMarked };
}

/**
 * What can happen during the simulated day: actions of the users, and failures of the app, the disk and the network.
 */
export class TestSteps {
  /** Editor windows that are already saving, and can't save again at the same time. */
  private readonly saving = new WeakSet<object>();

  constructor(
    private readonly chance: Chance,
    private readonly server: TestServer,
    private readonly computer: TestComputer,
  ) {}

  /** All steps. The higher `times` is, the more often a step happens. */
  readonly all: [times: number, name: string, run: () => unknown][] = [
    [5, 'takes a still', () => this.takeStill()],
    [8, 'records, or ends it', () => this.record()],
    [10, 'saves an editor', () => this.save()],
    [2, 'draws in an editor', () => this.draw()],
    [1, 'closes an editor', () => this.pickEditor()?.window.close()],
    [3, 'downloads a recording', () => this.download()],
    [1, 'saves what could not be saved', () => void this.client.panel?.recorder.saveUnsaved?.()],
    [1, 'the disk fills up', () => this.limitDisk(this.computer.disk.used + this.chance.below(8000))],
    [2, 'somebody makes room', () => this.limitDisk(Number.POSITIVE_INFINITY)],
    [1, 'the network goes', () => this.setReachable(false)],
    [2, 'the network is back', () => this.setReachable(true)],
    [2, 'requests fail', () => this.server.planFaults()],
    [1, 'is killed', () => this.computer.kill()],
    [3, 'is killed in the middle of it', () => this.killLater()],
    [2, 'quits', () => this.computer.quit()],
    [1, 'signs out, and in', () => this.changePerson()],
  ];

  private get client() {
    return this.computer.client;
  }

  private pickEditor() {
    return this.chance.pick(this.client.editors());
  }

  private async takeStill(): Promise<void> {
    const { panel, page } = this.client;
    if (!panel) return;
    const { label } = this.computer.make('Still');
    const image = { dataUrl: imageOf(label), width: 2, height: 2, capturedAt: new Date().toISOString() };
    await Promise.race([page.runStillCapture(panel.controls, 'screen', async () => image), this.computer.rest()]);
  }

  /** Starts a recording, or ends the running one. */
  private async record(): Promise<void> {
    const { panel } = this.client;
    if (!panel) return;
    if (panel.recorder.isRecording) {
      panel.recorder.stopRecording();
      return;
    }
    // `startRecording` rejects if the previous recording hasn't stopped yet. No new capture is expected then.
    const isBegun = await panel.recorder.startRecording({ mode: 'screen', screenSourceId: 'screen:1:0' }).then(
      () => true,
      () => false,
    );
    if (isBegun) panel.recorders.at(-1)?.write(this.computer.make('Film').label.padEnd(3000));
  }

  /** Saves the capture in an editor to a file, to the cloud or to a chat. */
  private async save(): Promise<void> {
    const { chance, client, computer, saving } = this;
    const editor = this.pickEditor();
    if (!editor || saving.has(editor.window)) return;
    const { window, payload } = editor;
    saving.add(window);
    const bridge = client.editorBridge(window);
    // A video that is already saved is only uploaded, because saving it again would create a second file.
    const isNew = editor.hasUnsavedCapture || payload.kind === 'image';
    const isForChat = payload.kind === 'video' && chance.next() < 0.4;
    const destination = isForChat ? 'chat' : isNew ? chance.pick(['local', 'cloud'] as const) : 'cloud';
    const closeWindow = () => void window.close();
    const isMarked = isNew && chance.next() < 0.4;
    const labels = computer.capturesIn(contentOf(editor)).map(({ label }) => label);
    computer.log(`      saves ${labels} ${isMarked ? 'with marks ' : ''}${destination}`);
    const [roomId = 0] = this.server.tenant.company.rooms.keys();
    const end =
      payload.kind === 'image'
        ? saveImageCapture({ ...markedUp(payload, isMarked), bridge, payload, destination, closeWindow })
        : saveVideoCapture({
            bridge,
            payload: { ...payload, sendTo: { roomId } },
            destination,
            closeWindow,
            edit: { annotations: isMarked ? [{}] : [], segments: [], sourceDuration: 0 } as never,
            exportVideo: async () => new Blob([contentOf(editor)], { type: 'video/webm' }),
            onPhase() {},
          });
    end.catch((failure) => {
      saving.delete(window);
      computer.log(`      the editor says: ${failure.message}`);
    });
  }

  private draw(): void {
    const editor = this.pickEditor();
    if (!editor) return;
    const bridge = this.client.editorBridge(editor.window);
    bridge.setDirty(true);
    bridge.keepDraft({ marks: this.chance.below(100) });
  }

  private download(): void {
    const recording = this.chance.pick([...this.server.library.recordings.values()]);
    const { page } = this.client;
    if (recording) void page.dispatch(page.downloadRecordingAsync(recording.id));
  }

  private limitDisk(capacity: number): void {
    this.computer.disk.capacity = capacity;
  }

  private setReachable(isReachable: boolean): void {
    this.server.tenant.isReachable = isReachable;
  }

  /** Kills the app just before one of its next changes to a file. */
  private killLater(): void {
    const { computer } = this;
    let left = 1 + this.chance.below(12);
    computer.disk.beforeChange = (what) => {
      left -= 1;
      if (left > 0) return;
      computer.disk.beforeChange = () => {};
      computer.log(`      before ${what}`);
      computer.kill();
    };
  }

  private async changePerson(): Promise<void> {
    const { chance, computer, server } = this;
    if (computer.me) computer.signOut();
    await computer.pass(500 + chance.below(3000));
    computer.signIn(chance.pick(server.people));
  }
}
