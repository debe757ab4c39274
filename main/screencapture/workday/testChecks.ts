import { readFileSync } from 'node:fs';
import { annotationsPathFor } from '../../../common/annotationsFile';
import type { Person } from '../../../tenant/company/records';
import type { Chance } from '../../../tenant/demoData/chance';
import { contentOf, type TestComputer } from './testComputer';
import type { TestServer } from './testServer';

const read = (path: string) => readFileSync(path, 'latin1');
const isCapture = (path: string) => /\/(?:Image|Video)-[\d-]+\.(?:png|webm)$/.test(path);

/** The checks at the end of the simulated day. */
export class TestChecks {
  /** Faults found, for example lost captures. */
  readonly wrong: string[] = [];
  /** Contents of the unsaved captures that the app has opened again after its last start. */
  private readonly offers: string[] = [];

  constructor(
    private readonly chance: Chance,
    private readonly server: TestServer,
    private readonly computer: TestComputer,
  ) {}

  /**
   * Signs in both users one after the other. Reports captures that are missing, duplicated or shown to the wrong user.
   */
  async run(): Promise<void> {
    await this.recover();
    this.checkUploads();
    await this.restart();
    for (const who of this.server.people) await this.checkUser(who);
    this.checkCaptures();
    this.checkDownloads();
    this.checkLeftovers();
  }

  /** Ends all failures, and gives the app time to finish its work. */
  private async recover(): Promise<void> {
    const { computer, server } = this;
    computer.disk.beforeChange = () => {};
    computer.disk.capacity = Number.POSITIVE_INFINITY;
    server.tenant.isReachable = true;
    server.faults = [];
    computer.agrees = false;
    if (computer.client.run.isOver) await computer.start();
    await computer.pass(20_000);
  }

  /** Each upload that the app shows as done must have reached the server. */
  private checkUploads(): void {
    const { uploads } = this.computer.client.page.getState().recorder;
    for (const { phase, recordingId = 0 } of Object.values(uploads)) {
      if (phase === 'done' && !this.server.library.recordings.get(recordingId)?.media)
        this.wrong.push(`${recordingId} never arrived`);
    }
  }

  /** Ends the app and starts it again, with nobody signed in. */
  private async restart(): Promise<void> {
    const { computer } = this;
    if (this.chance.next() < 0.5) computer.kill();
    else await computer.quit();
    await computer.rest();
    if (!computer.client.run.isOver) {
      this.wrong.push('it did not quit');
      computer.kill();
    }
    computer.me = null;
    await computer.start();
  }

  /** A user who signs in must only find their own captures. */
  private async checkUser(who: Person): Promise<void> {
    const { computer, wrong } = this;
    const before = computer.disk.paths();
    computer.signIn(who);
    await computer.pass(20_000);
    for (const path of computer.disk.paths().filter((each) => isCapture(each) && !before.includes(each))) {
      for (const { label, maker } of computer.capturesIn(read(path))) {
        if (maker !== who) wrong.push(`${label} of ${maker.name} is saved for ${who.name}`);
      }
    }
    for (const session of computer.client.manager.liveSessions()) {
      const content = contentOf(session);
      if (!content) wrong.push(`${who.name} finds an editor without a capture`);
      if (session.hasUnsavedCapture) this.offers.push(content);
      for (const { label, maker } of computer.capturesIn(content)) {
        if (session.hasUnsavedCapture && maker !== who) wrong.push(`${label} of ${maker.name} opens for ${who.name}`);
      }
    }
    computer.signOut();
    await computer.pass(3000);
  }

  /** Each capture must exist once, and may be once in the library of its maker and once in the chat. */
  private checkCaptures(): void {
    const { wrong } = this;
    const { library, sent } = this.server;
    const contents = [...this.computer.disk.paths().filter(isCapture).map(read), ...this.offers];
    for (const { label, maker, isGivenUp, isExcused } of this.computer.made) {
      const places = contents.filter((content) => content.includes(label)).length;
      if (places > 1) wrong.push(`${label} is there ${places} times`);
      if (places === 0 && !isGivenUp && !isExcused) wrong.push(`${label} is gone`);
      const uploaded = [...library.recordings.values()].filter(
        ({ media, deletedAt }) => media && deletedAt === null && read(media.path).includes(label),
      );
      if (uploaded.length > 1) wrong.push(`${label} is in the library ${uploaded.length} times`);
      const ids = uploaded.map(({ id }) => id);
      const times = [...sent].filter((each) => ids.includes(Number(each.split(' ')[0]))).length;
      if (times > 1) wrong.push(`${label} was sent ${times} times`);
      for (const { owner } of uploaded)
        if (owner !== maker) wrong.push(`${label} of ${maker.name} is in the library of ${owner.name}`);
    }
  }

  /** Each downloaded file must be a complete recording. */
  private checkDownloads(): void {
    const { disk } = this.computer;
    const files = [...this.server.library.recordings.values()].flatMap(({ media }) => (media ? read(media.path) : []));
    for (const path of disk.paths().filter((each) => each.includes('/downloads/'))) {
      if (!files.includes(read(path))) this.wrong.push(`${path.slice(disk.folder.length)} is no whole file`);
    }
  }

  /** No temporary files may be left, and no annotations without their image or video. */
  private checkLeftovers(): void {
    const { disk } = this.computer;
    const paths = disk.paths();
    const annotations = new Set(paths.filter(isCapture).map(annotationsPathFor));
    for (const path of paths) {
      if (/\.(?:tmp|part)$/.test(path)) this.wrong.push(`${path.slice(disk.folder.length)} is left`);
      else if (path.endsWith('.annotations.json') && !annotations.has(path))
        this.wrong.push(`${path.slice(disk.folder.length)} has lost its picture`);
    }
  }
}
