export type Route = '/login' | '/home' | '/changepassword' | '/fp';

export function openRoute(route: Route): void {
  location.hash = `#${route}`;
}
