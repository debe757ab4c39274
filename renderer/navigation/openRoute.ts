/** "/" stands for the home page, or for the sign-in page when nobody is signed in. */
export type Route = '/' | '/login' | '/home' | '/changepassword' | '/fp';

/** Replaces the current page in the history, so that the "Back" button of a mouse doesn't return to the sign-in page. */
export function openRoute(route: Route): void {
  location.replace(`#${route}`);
}
