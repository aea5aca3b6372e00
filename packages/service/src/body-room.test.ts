import { expect, test } from 'vitest';
import { BodyRoom } from './body-room';

const MEGABYTE = 1024 * 1024;

/** Bodies in a room of 20 MB, by name; `refused` has those that had to give way, in order. */
function openRoom() {
  const room = new BodyRoom(20 * MEGABYTE);
  const refused: string[] = [];
  const send = (holder: string, name: string, megabytes: number) => {
    const body = room.newBody();
    body.holder = holder;
    body.giveWay = () => refused.push(name);
    room.add(body, megabytes * MEGABYTE);
    return body;
  };
  return { room, refused, send };
}

test('whoever holds more than is left gives way, with his longest bodies that are still coming', () => {
  const { room, refused, send } = openRoom();
  const atWork = send('stranger', 'at work', 6);
  atWork.giveWay = null;
  send('stranger', 'long', 1.5);
  send('stranger', 'longer', 2);
  expect(refused).toEqual([]);
  send('shop', 'backup', 2);
  expect(refused).toEqual(['longer']);
  send('other shop', 'backup', 4);
  expect(refused).toEqual(['longer', 'long']);
  // What he has left is worked on to its end, and a third shop finds room all the same.
  send('third shop', 'backup', 3);
  send('stranger', 'too early', 3);
  room.leave(atWork);
  send('stranger', 'next', 3);
  expect(refused).toEqual(['longer', 'long', 'too early']);
});

test('saves come through in a full room, unless one sender has more of them under way than any shop', () => {
  const { refused, send } = openRoom();
  const shops = ['a', 'b', 'c', 'd', 'e'];
  for (const shop of shops) send(shop, 'backup', 3).giveWay = null;
  for (const shop of shops) send(shop, 'save', 0.9);
  expect(refused).toEqual([]);
  send('a', 'another save', 0.2);
  expect(refused).toEqual(['save']);
});
