/** A call between two people. It rings until `answered_at`, and lasts until `ended_at`. */
export interface Call {
  id: bigint;
  caller: bigint;
  callee: bigint;
  has_pictures: bigint;
  payer: bigint | null;
  price: bigint;
  invited_at: bigint;
  answered_at: bigint | null;
  together_at: bigint | null;
  talked_ms: bigint;
  paid_minutes: bigint;
  paid_until: bigint;
  ended_at: bigint | null;
  ending: bigint | null;
  /** The gift that whoever takes up a proposed call gets for it */
  promised: bigint | null;
}

export const otherThan = ({ caller, callee }: Call, uid: bigint): bigint => (uid === caller ? callee : caller);
