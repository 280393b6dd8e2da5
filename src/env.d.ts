interface ImportMetaEnv {
  readonly VITE_SIGNING_TEXT: string
  readonly VITE_SERVER_ROOT: string
  readonly VITE_MAP_TILES: string
  readonly VITE_ANDROID_PUSH: string
}
