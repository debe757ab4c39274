/*
 * Builds the menu entries of a recording, for a card in the library or for the viewer. A deleted
 * recording gets a single entry that restores it. For others, `entryGroups` lists the possible
 * entries, each with a flag that tells whether it applies, and the component then removes the
 * hidden entries and the empty groups. Clicks go to the callbacks in `actions`.
 */
import {
  Captions,
  Code,
  Download,
  ExternalLink,
  Image,
  type LucideIcon,
  MessageSquareShare,
  Pencil,
  Play,
  RotateCcw,
  Trash2,
  WandSparkles,
} from 'lucide-react';
import { ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../foundation/controls/DropdownDivider';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { knownHandoffKinds } from '../recorderLabels';
import type { Recording } from '../service/recorderRecords';
import type { RecorderActions } from './RecorderActions';
import { visibilityIconOf } from './recorderVisibilityIcons';

export type { RecorderActions };

interface RecorderActionsMenuProps {
  rec: Recording;
  handoffs: readonly string[];
  sendToChatAllowed: boolean;
  actions: RecorderActions;
  variant?: 'card' | 'viewer';
}

interface Entry {
  isShown: boolean;
  icon: LucideIcon;
  /**
   * A translation key, which is translated only when the entry is rendered. It also serves as the
   * React key, so it must be unique within its group.
   */
  label: string;
  run: () => void;
  danger?: boolean;
}

/** Returns the menu entries in groups. The menu shows a line between two groups. */
function entryGroups(props: RecorderActionsMenuProps): Entry[][] {
  const { rec, handoffs, sendToChatAllowed, actions, variant = 'card' } = props;
  const isReady = rec.status === 'ready';
  // Only an explicit false takes the permission away, so a recording without this field can be
  // edited. `can_download` and `can_delete` are read in the same way.
  const isEditable = rec.can_edit !== false;
  const inViewer = variant === 'viewer';
  const hasTools = inViewer && isReady && isEditable && rec.kind === 'video';
  const entry = (isShown: boolean, icon: LucideIcon, label: string, run: () => void): Entry => ({
    isShown,
    icon,
    label,
    run,
  });
  // Returns a handler instead of calling the action, so that the tool opens on a click and not
  // while the menu is rendered.
  const openSurface = (surface: string) => () => actions.onOpenSurface(rec.id, surface);
  // The address can be missing. The entry that uses it is shown only if it isn't empty, which is
  // why the cast to string below holds.
  const { web_url: page } = rec;
  return [
    [
      entry(inViewer && Boolean(page), ExternalLink, 'recorder_open_in_browser', () =>
        actions.onOpenInBrowser(page as string),
      ),
    ],
    [
      entry(isReady && !inViewer, Play, 'recorder_view', () => actions.onView(rec.id)),
      entry(!inViewer && isEditable, visibilityIconOf(rec.visibility), 'recorder_share', () =>
        actions.onOpenShare(rec.id),
      ),
      entry(!inViewer && isReady && sendToChatAllowed, MessageSquareShare, 'recorder_send_to_chat', () =>
        actions.onSendToChat(rec),
      ),
      entry(isReady && knownHandoffKinds(handoffs).length > 0, WandSparkles, 'recorder_use_recording_ellipsis', () =>
        actions.onUseRecording(rec),
      ),
    ],
    [
      entry(isEditable, Pencil, 'recorder_edit_details', () => actions.onEditDetails(rec.id)),
      entry(!inViewer && isReady && rec.can_download !== false, Download, 'recorder_download', () =>
        actions.onDownload(rec.id),
      ),
      entry(hasTools, Captions, 'recorder_captions_translations', openSurface('captions')),
      entry(hasTools, Image, 'recorder_set_thumbnail', openSurface('thumbnail')),
      entry(inViewer && isReady, Code, 'recorder_embed_code', openSurface('embed')),
    ],
    [{ ...entry(rec.can_delete !== false, Trash2, 'recorder_delete', () => void actions.onDelete(rec)), danger: true }],
  ];
}

/** The entries of a recording's menu. The caller renders the menu around them. */
export function RecorderActionsMenu(props: RecorderActionsMenuProps) {
  const { rec, actions } = props;
  // This comes before the groups are built, so a deleted recording offers none of the usual
  // entries, whatever its status and permissions are.
  if (rec.deleted) {
    return (
      <ActionsDropdownItem
        icon={<Icon icon={RotateCcw} />}
        label={translator.__('recorder_restore')}
        onClick={() => void actions.onRestore(rec.id)}
      />
    );
  }
  // Empty groups must be removed before the lines are placed. On a card, the first group is always
  // empty because its one entry needs the viewer, so the menu would otherwise begin with a line.
  const groups = entryGroups(props)
    .map((entries) => entries.filter(({ isShown }) => isShown))
    .filter((entries) => entries.length > 0);
  // The line belongs to the group below it, so three groups get two lines. For the first group the
  // condition gives false, which React doesn't render.
  return groups.map((entries, place) => [
    place > 0 && <DropdownDivider key={`before ${entries[0]?.label}`} />,
    ...entries.map(({ icon, label, run, danger }) => (
      <ActionsDropdownItem
        key={label}
        icon={<Icon icon={icon} />}
        label={translator.__(label)}
        danger={danger}
        onClick={run}
      />
    )),
  ]);
}
