/** "/" stands for the home page, or for the sign-in page when nobody is signed in. */
export type Route = '/' | '/login' | '/home' | '/changepassword' | '/fp';

export function openRoute(route: Route): void {
  location.hash = `#${route}`;
}
