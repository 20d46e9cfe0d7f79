/*
 * Decides whether a person meets the rule that a group has stored for joining without a manager's
 * look. The stored bytes are decoded into one of three kinds of rule: place, power or rank. Each
 * is compared with what is known about the person, and the answer is a reason against it or
 * undefined.
 */
import { fromBinary } from '@bufbuild/protobuf';
import type { PlaceMark } from '#proto/core/place_pb';
import { JoinRefuseReason } from '#proto/group/applications_pb';
import { AutoValidationSettingSchema, type PositionValidationType } from '#proto/group/group_info_pb';
import type { Service } from '#server/base/service';
import { distanceKm } from '#server/places/places';
import { provenRecordOf } from '#server/profile/gameRecords';
import { standingOf } from '#server/profile/tags';
import { cityOf } from './choices';
import type { ChatGroup } from './groups';

const CITY_KM = 60;

const powerOf = (service: Service, uid: bigint) => provenRecordOf(service, uid)?.power;

function isNear({ placeId, placeMark }: PositionValidationType, person: PlaceMark): boolean {
  // A city from the list goes before the place mark; with neither, nobody is near. Exactly 60 km
  // is already too far.
  const home = cityOf(placeId) ?? placeMark;
  return home !== undefined && distanceKm(home, person) < CITY_KM;
}

/** Why somebody can't join a group that checks people without being looked at; nothing when they can. */
export function unmetCondition(
  service: Service,
  { auto_validation }: ChatGroup,
  uid: bigint,
  location: PlaceMark | undefined,
): JoinRefuseReason | undefined {
  const validation = auto_validation ? fromBinary(AutoValidationSettingSchema, auto_validation).validation : undefined;
  switch (validation?.case) {
    case 'position':
      if (location && isNear(validation.value, location)) return undefined;
      // Being too far away and having no known location are told apart.
      return location ? JoinRefuseReason.REFUSE_AUTO_VALIDATION_NOT_MATCH : JoinRefuseReason.REFUSE_IP_POSITION_NOT_MATCH;
    case 'power': {
      const { minPower, maxPower } = validation.value;
      const power = powerOf(service, uid);
      // A power of 0 counts like no proven record. Both bounds below are inclusive.
      if (!power) return JoinRefuseReason.REFUSE_NO_AI_CERT;
      if (power >= minPower && power <= maxPower) return undefined;
      return JoinRefuseReason.REFUSE_AUTO_VALIDATION_NOT_MATCH;
    }
    case 'rank': {
      const { rank } = standingOf(service, uid);
      if (!rank) return JoinRefuseReason.REFUSE_NO_GAME_CARD;
      return validation.value.ranks.includes(rank) ? undefined : JoinRefuseReason.REFUSE_AUTO_VALIDATION_NOT_MATCH;
    }
    default:
      // Without a rule nobody gets in unseen.
      return JoinRefuseReason.REFUSE_DEFAULT;
  }
}
