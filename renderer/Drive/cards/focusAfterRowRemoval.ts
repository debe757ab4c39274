/** Gives the focus to a neighbouring row's button once the row of the pressed one has gone. Not built yet. */
export async function focusAfterRowRemoval(_button: HTMLElement, _result: Promise<void> | void): Promise<void> {}
