import { interface as service } from 'dbus-next';
import type { Pixmap } from './trayPixmaps';

interface TrayListener {
  onActivate(x: number, y: number): void;
  onSecondaryActivate(x: number, y: number): void;
  /** Called when the user right-clicks the tray icon, but the desktop's panel can't draw the menu itself. */
  onContextMenu(x: number, y: number): void;
}

/** Provides the desktop's panel with the tray icon, and reports clicks on it. */
export class TrayService extends service.Interface {
  // The desktop's panel calls these methods and reads these properties, so their names are defined by its protocol.
  readonly Category = 'ApplicationStatus';
  readonly Status = 'Active';
  readonly WindowId = 0;
  readonly IconName = '';
  readonly OverlayIconName = '';
  readonly OverlayIconPixmap: Pixmap[] = [];
  readonly AttentionIconName = '';
  readonly AttentionIconPixmap: Pixmap[] = [];
  readonly AttentionMovieName = '';
  readonly IconThemePath = '';
  readonly ItemIsMenu = false;
  IconPixmap: Pixmap[] = [];
  ToolTip: [icon: string, pixmaps: Pixmap[], title: string, text: string] = ['', [], '', ''];

  constructor(
    readonly Id: string,
    public Title: string,
    readonly Menu: string,
    private readonly listener: TrayListener,
  ) {
    super('org.kde.StatusNotifierItem');
  }

  Activate(x: number, y: number): void {
    this.listener.onActivate(x, y);
  }
  SecondaryActivate(x: number, y: number): void {
    this.listener.onSecondaryActivate(x, y);
  }
  ContextMenu(x: number, y: number): void {
    this.listener.onContextMenu(x, y);
  }
  Scroll(_distance: number, _direction: string): void {}

  NewIcon(): void {}
  NewToolTip(): void {}
  NewTitle(): void {}
}

const read = (signature: string) => ({ signature, access: service.ACCESS_READ as 'read' });

TrayService.configureMembers({
  properties: {
    Category: read('s'),
    Id: read('s'),
    Title: read('s'),
    Status: read('s'),
    WindowId: read('i'),
    IconName: read('s'),
    IconPixmap: read('a(iiay)'),
    OverlayIconName: read('s'),
    OverlayIconPixmap: read('a(iiay)'),
    AttentionIconName: read('s'),
    AttentionIconPixmap: read('a(iiay)'),
    AttentionMovieName: read('s'),
    IconThemePath: read('s'),
    ToolTip: read('(sa(iiay)ss)'),
    ItemIsMenu: read('b'),
    Menu: read('o'),
  },
  methods: {
    Activate: { inSignature: 'ii' },
    SecondaryActivate: { inSignature: 'ii' },
    ContextMenu: { inSignature: 'ii' },
    Scroll: { inSignature: 'is' },
  },
  signals: { NewIcon: { signature: '' }, NewToolTip: { signature: '' }, NewTitle: { signature: '' } },
});
