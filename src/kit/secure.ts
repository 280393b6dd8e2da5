/** Browsers give a page without a certificate no camera, microphone or position, and don't tell why. */
export const insecureAdvice =
  globalThis.isSecureContext === false ? '请用 https 地址打开：浏览器不允许普通 http 网页使用相机、麦克风和位置' : ''
