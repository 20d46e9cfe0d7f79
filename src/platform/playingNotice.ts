interface PlayingNotice {
  title: string;
  text: string;
  picture: string;
  onHangUp(): void;
}

/** Shows a call or a room where the device shows what it plays, with a way out of it, until the returned function is called. */
export function showPlayingNotice({ title, text, picture, onHangUp }: PlayingNotice): () => void {
  const session = globalThis.navigator?.mediaSession;
  if (!session || typeof MediaMetadata === 'undefined') return () => {};
  const hear = (handler: MediaSessionActionHandler | null) => {
    try {
      session.setActionHandler('hangup' as MediaSessionAction, handler);
    } catch {
      // Not every browser knows of calls.
    }
  };
  session.metadata = new MediaMetadata({ title, artist: text, artwork: [{ src: picture }] });
  hear(onHangUp);
  return () => {
    session.metadata = null;
    hear(null);
  };
}
