/** A link of the app that opens one of the service's web pages, whatever stands in the page's address. */
export const webLink = (path: string): string => `ombrel://webview?url=${Buffer.from(path).toString('base64url')}`;
