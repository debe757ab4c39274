import type { DrivePanelModel } from '../panel/drivePanelModel';
import { DriveItemDialog } from './DriveItemDialog';

/** `key` resets the state, so that text from one dialog doesn't appear in the next. */
export function DriveDialogHost({ model }: { model: DrivePanelModel }) {
  const { dialog } = model.state;
  return dialog && <DriveItemDialog key={dialog} model={model} dialog={dialog} />;
}
