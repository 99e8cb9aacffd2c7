import { expect, test } from 'vitest';
import { breaches } from './walls.js';

test.each([
  ['games/quiz/web/a.ts', "import { a } from '../server/quiz.ts';"],
  ['games/quiz/server/a.ts', "import type { A } from '../web/vote/phone.ts';"],
  ['games/quiz/common/a.ts', "export { a } from '../server/quiz.ts';"],
  ['core/server/a.ts', "import { a } from '../../ui/common/profanity.ts';"],
  ['core/server/a.ts', "import '../../games/quiz/common/events.ts';"],
  ['ui/web/a.ts', "import {\n  a,\n} from '../../desktop/common/versions.ts';"],
  ['games/familiada/server/a.ts', "import { createQuiz } from '../../quiz/server/quiz.ts';"],
  ['games/familiada/web/a.ts', "await import('../../quiz/web/screen/sound.ts');"],
  ['games/familiada/web/a.css', '@import "../../quiz/web/screen/screen.css";'],
  ['games/familiada/web/a.ts', "import { a } from '../../party-quiz/web/a.ts';"],
  ['venue/server/a.ts', "import { createRooms } from '../../rooms.ts';"],
])('%s nie może: %s', (file, text) => {
  expect(breaches(file, text)).toHaveLength(1);
});

test.each([
  ['games/familiada/web/a.ts', "import { a } from '../../quiz/common/points.ts';"],
  ['games/ships/server/a.ts', "import type { Quiz } from '../../quiz/server/quiz.ts';"],
  ['games/ships/web/a.ts', "import { a } from '../../quiz/web/screen/scene.ts';"],
  ['games/party-quiz/web/a.ts', "import { a } from '../../familiada/web/a.ts';"],
  ['host/web/phone/rooms.ts', "import { card } from '../../../stage/web/card.ts';"],
])('%s może: %s', (file, text) => {
  expect(breaches(file, text)).toEqual([]);
});
