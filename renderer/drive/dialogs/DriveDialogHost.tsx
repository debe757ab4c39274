import type { DrivePanelModel } from '../panel/drivePanelModel';
import { DriveItemDialog } from './DriveItemDialog';

/** Each dialog begins afresh: what was typed in one is nothing to another. */
export function DriveDialogHost({ model }: { model: DrivePanelModel }) {
  const { dialog } = model.state;
  return dialog && <DriveItemDialog key={dialog} model={model} dialog={dialog} />;
}
