/** How much each beginning or end counts: a number, and what has it. */
export function learnedCounts(table: string): ReadonlyMap<string, number> {
  const counts = new Map<string, number>()
  for (const line of table.trim().split('\n')) {
    const [count, ...syllables] = line.split(' ')
    for (const each of syllables) counts.set(each, Number(count))
  }
  return counts
}

/** Of a Korean word's last syllables before a place: above zero, the word may end there. `^` is its beginning. */
const BEFORE = learnedCounts(`
6 다시 를 을
5 게 는 면 야 은 하여
4 거나 경우 고 긴 눌러 도록 된 만 매주 며 보니 서 에 의 직접 한 할 현재 히
3 ^및 가 과 김프 께 너무 는데 니까 다고 다른 다음 도 따라 로 로운 마다 먼저 모든 및 보다 부터 와
3 이 자동 쪽
2 간 기 기로 까지 나 는지 대한 데 동안 될 든 때 떤 려고 른 못 문에 번째 번호 보내 본 볼 서버 선
2 션 신 아서 안 알려 어떤 어야 에서 여러 온 용자 우스 워크 위 으로 이나 이상 이콘 이터 일 일부
2 자가 자주 적인 정보 지 지만 진 째 통해 트 특정 하지 해 해당 형 후
1 ^더 ^새 까 대해 더 도구 되어 드 들이 또는 려면 록 만들 상 새 색 속 수 스 스트 식 어서 에는 열
1 운 음 이미 이지 인 자 주 체 크 택한 터 하게 하고 하기 하는 하면 해서 해야 화
-1 ^관 ^누 ^데 ^디 ^레 ^많 ^맞 ^물 ^삽 ^수 ^안 ^않 ^없 ^에 ^입 ^있 ^찾 ^클 ^테 ^텍 ^페 ^폴 ^하
-1 ^현 거 그 들 라 르 마 마우 많 맞 매 문서 물 미 밀 발 버 복 사용 삽 습니 십 않 없 연 요 워 입
-1 절 찾 추 클 타 패 편 폴 프 합니 현 화면 확인 회
-2 ^간 ^개 ^검 ^결 ^경 ^공 ^글 ^김 ^내 ^너 ^다 ^드 ^리 ^마 ^말 ^매 ^메 ^모 ^목 ^미 ^바 ^발 ^방
-2 ^배 ^범 ^복 ^분 ^비 ^사 ^삭 ^색 ^설 ^속 ^아 ^연 ^예 ^올 ^요 ^원 ^위 ^이 ^작 ^적 ^전 ^종 ^차
-2 ^최 ^추 ^컴 ^크 ^특 ^패 ^편 ^포 ^표 ^필 ^확 ^회 가져 같은 검 겠 공 관 김 나타 날 누 데비 되
-2 모 물어 바 배 범 변 보 비 사이 삭 살 생 설 스타 시스 십시 아 양 었 오른 움 으 있 정의 최 추가
-2 컴 코 테 텍 특 파 페 포 플 하나 함 항 했 확
-3 ^게 ^계 ^과 ^구 ^단 ^로 ^명 ^무 ^문 ^반 ^버 ^변 ^보 ^부 ^불 ^선 ^시 ^신 ^실 ^어 ^여 ^영 ^오
-3 ^은 ^음 ^의 ^일 ^자 ^저 ^접 ^조 ^직 ^진 ^참 ^콘 ^파 ^프 ^한 ^할 ^함 ^항 ^형 ^화 데이 디 레
-3 마지 메 베이 운로 이야 인터 정도 페이
-4 ^가 ^대 ^동 ^소 ^유 ^인 ^재 ^정 ^주 ^해 레이 테이 하
-5 ^상 ^스 ^업 ^제 ^지 라이 아이
-6 ^고 ^기 ^나 ^도 ^만 ^서 프로
`)

/** Of the syllables behind it: above zero, a word may begin with them. `$` is the word's end. */
const BEHIND = learnedCounts(`
5 서버 서식 크기
4 기능 다음 데이 도구 상태 서명 서비 선택 시스 않 없 요소 이름 이미 이상 입력 있 지원 지정 하나
4 화면
3 가능 같 검 결과 경우 과정 관리 남 내용 다른 다시 대화 도움 동작 드라 드리 또 또는 로그 메뉴
3 메시 명령 모 목록 문서 문자 문제 및 및$ 배 버튼 보니 사용 상자 색상 속성 스타 시간 시작 아이
3 알 어떤 연 영역 요청 이해 인증 자동 장치 저장 정보 주시 최 탭 파일 표시 프로 하위 함수 항목
3 형식
2 가장 가져 개 것 공 구성 권한 기본 기호 끝 누 두 뒤 등 때 라이 마우 만들 많 매 목 미리 받 범 변
2 보고 보호 부분 브라 비밀 사람 사이 새 설 설정 수$ 수도 실행 쓰 아래 안 암 암호 업데 없습 여러
2 옆 오류 옵 옵션 웹 위 유형 이동 이야 이용 일이 읽 있습 자주 작업 잘 적용 접근 정의 좋 주소 중
2 차단 참조 창 채 컴 클 텍스 패키 편집 포 폴 폴더 필 필드 해당 확 후
1 가지 같은 개체 계 기기 나타 대 대한 더$ 들어 때문 레이 모드 바 방 방법 범위 변경 보 비 사 셀
1 수 스크 연결 오 위치 유 작 제 주 찾 추 추가 클릭 키 테 페 페이 편 포함 프 확인 활
-1 고 그램 더 데 도 동 되 되지 된 됩 됩니 든$ 들 들은 람 램 려면 른$ 리$ 메일 미 본 스 스트 습
-1 시 시$ 시오 식$ 어 어요 에는 에서 여$ 요 용 용$ 용하 음 음$ 의 이 이드 이지 일$ 임 입 자 자에
-1 장$ 재$ 점 정합 지 지만 지에 진 집 쪽$ 체 터$ 트$ 하고 하려 하여 하지 한 할 합 해 했습 행 화$
-1 히$
-2 것은 게 게$ 과 구$ 그인 기에 까지 다는 단하 동$ 되었 된$ 드 드$ 든 래 렇 로 록$ 료 르 른 릭
-2 림 며 며$ 면$ 법 베 부$ 블 성 세요 스를 았 야$ 어$ 에$ 오$ 와 우 운 은 이$ 입니 자를 저$ 적으
-2 전하 정$ 제$ 주$ 지를 진$ 째 크 크$ 템 하 하게 하기 하세 한$ 할$ 합니 해야 했 형$ 호 화 히
-3 거나 겠 견 관에 기가 능 니다 다고 대로 락 력 롤 를 를$ 리 린 립 마다 면 미지 베이 보다 보드
-3 비안 상$ 서 서만 소$ 스$ 습니 실$ 었 와$ 운$ 웨 으로 은$ 을 을$ 이나 이트 인$ 자가 적인 져 쪽
-3 치 해$
-4 고$ 과$ 기를 는$ 니 다$ 다면 데$ 라 러 려 로$ 록 름 문에 서는 션 야 워 으 이터 자$ 지는 택 터
-4 트
-5 기$ 까 는 부터 에 였
-6 가$ 나$ 도$ 만$ 서$ 요$ 의$ 지$
`)

/** More places are within a word. */
const START = -0.5

/**
 * Whether a Korean word ends between two runs of syllables: above zero, that is more likely. Learned from 640,000
 * letters of manuals and talk, each count being the logarithm of how much oftener a blank stood there than none.
 */
export function oddsOfBlank(before: string, behind: string): number {
  const count = (counts: ReadonlyMap<string, number>, syllables: string) =>
    counts.get(syllables) ?? 0
  return (
    START +
    count(BEFORE, before.slice(-1)) +
    count(BEFORE, before.length < 2 ? `^${before}` : before.slice(-2)) +
    count(BEHIND, behind.slice(0, 1)) +
    count(BEHIND, behind.length < 2 ? `${behind}$` : behind.slice(0, 2))
  )
}
