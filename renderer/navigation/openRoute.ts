/** "/" is the home page, or the sign-in page while nobody is signed in. */
export type Route = '/' | '/login' | '/home' | '/changepassword' | '/fp';

export function openRoute(route: Route): void {
  location.hash = `#${route}`;
}
