import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import type { PlainMessageKey } from '#l10n';
import { type SurveyItem, SurveyItemSchema } from '#proto/gameaccompany/evaluations_pb';
import { Order } from '#proto/gameaccompany/order_pb';

const question = (ask: PlainMessageKey, choices: readonly PlainMessageKey[]) => ({
  ask: { id: ask },
  choiceList: choices.map((id) => ({ id })),
});

/** What customers are asked once, after they have reviewed an order */
export const afterOrder: readonly SurveyItem[] = [
  create(SurveyItemSchema, {
    question: {
      case: 'singleChoiceQuestion',
      value: question('questionnaire_again', ['questionnaire_again_1', 'questionnaire_again_2', 'questionnaire_again_3']),
    },
  }),
  create(SurveyItemSchema, {
    question: {
      case: 'multipleChoiceQuestion',
      value: question('questionnaire_matters', [
        'accompany_comments_game_ability_text',
        'accompany_comments_service_attitude_text',
        'order_confirm_unit_price',
        'ladder_player_edit_voice_title',
      ]),
    },
  }),
];

/** Some questions with what has been chosen so far. It can be sent once each has an answer. */
export function createSurvey(items: readonly SurveyItem[]) {
  const questions = items.flatMap(({ question: { case: kind, value } }) =>
    value
      ? { ask: value.ask, choices: value.choiceList, isMultiple: kind === 'multipleChoiceQuestion', chosen: signal<readonly number[]>([]) }
      : [],
  );
  const isComplete = computed(() => questions.length > 0 && questions.every(({ chosen }) => chosen.value.length > 0));

  function toggle({ isMultiple, chosen }: (typeof questions)[number], index: number) {
    const before = chosen.peek();
    if (!isMultiple) chosen.value = [index];
    else chosen.value = before.includes(index) ? before.filter((one) => one !== index) : [...before, index].sort((a, b) => a - b);
  }

  const answers = (): MessageInitShape<typeof SurveyItemSchema>[] =>
    questions.map(({ ask, choices: choiceList, isMultiple, chosen }) => {
      const chosenIndex = [...chosen.peek()];
      return isMultiple
        ? { question: { case: 'multipleChoiceQuestion', value: { ask, choiceList, chosenIndex } } }
        : { question: { case: 'singleChoiceQuestion', value: { ask, choiceList, chosenIndex: chosenIndex[0] ?? 0 } } };
    });
  const send = () => unaryCall(Order.method.submitSurvey, { surveyItemList: answers() });

  return { questions, isComplete, toggle, send };
}
