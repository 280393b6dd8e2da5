/**
 * Server and settings name the app's own pictures from the root ("/static/imgs/folder.png"), but the app lies in a
 * folder of its site, and on phones in the package. Every other address stays as it is.
 */
export const assetUrl = <Url extends string | undefined>(url: Url) =>
  url?.startsWith('/static/') ? import.meta.env.BASE_URL + url.slice(1) : url
