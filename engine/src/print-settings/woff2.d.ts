/** The font's bytes in Base64, taken into the bundle. */
declare module '*.woff2' {
  const base64: string;
  // biome-ignore lint/style/noDefaultExport: the bundler gives a file this way.
  export default base64;
}
