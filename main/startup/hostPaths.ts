/** The folder that holds the built pages, `resources` and `splash`. */
export const appRoot: string = '';
export const resourcesFolder: string = '';
export function splashPage(_brandKey: string): string {
  return '';
}
export function mainPageUrl(): string {
  return '';
}
export function mainBridgePath(): string {
  return '';
}
