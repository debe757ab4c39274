export function installOnQuit(): void {}
export function noteSessionEnding(): void {}
