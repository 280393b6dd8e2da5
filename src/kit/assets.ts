/** Where the server's own files are asked for; whoever knows the server says so. */
export const fileServer = { root: () => '/h5/service/' }

const OWN = /^\/(static|h5\/service)\/(.+)/

/**
 * Server and settings name pictures from the root, but the app lies in a folder of its site, and on phones in the
 * package: "/static/imgs/folder.png" is the app's own, "/h5/service/files/…" was uploaded. Every other address stays as
 * it is.
 */
export function assetUrl<Url extends string | undefined>(url: Url): Url {
  const [, from, rest] = OWN.exec(url ?? '') ?? []
  if (!from) return url
  return (from === 'static' ? `${import.meta.env.BASE_URL}static/${rest}` : fileServer.root() + rest) as Url
}

/** Whoever has a picture learns who looks at it, and when. In what somebody sends, only the team's own are shown. */
export const ownPicture = (url?: string) => (OWN.test(url ?? '') ? url : undefined)
