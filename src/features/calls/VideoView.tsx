import { useEffect, useRef } from 'preact/hooks';

interface VideoViewProps {
  track: MediaStreamTrack;
  /** As in a mirror: that is how people know themselves. */
  mirrored?: boolean;
  class?: string;
  label?: string;
}

/** Shows what a camera sees. The sound comes by its own way. */
export function VideoView({ track, mirrored, class: className = '', label }: VideoViewProps) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    if (!video.current) return;
    video.current.srcObject = new MediaStream([track]);
    void video.current.play().catch(() => {});
  }, [track]);
  return <video ref={video} muted playsInline aria-label={label} class={`object-cover ${mirrored ? '-scale-x-100' : ''} ${className}`} />;
}
